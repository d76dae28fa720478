import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import type { Variable } from './Variable.ts';

const command = (type: string, parameters: Record<string, unknown>) => [
  new KernelCommand(type, 0, parameters),
];

export const VariableCommands = {
  createVariable: (variable: Variable) =>
    command('createVariable', {
      VariableName: variable.variableName,
      Expression: variable.expression,
      VariableValue: variable.variableValue,
      VariableType: variable.variableType,
      VariableUnit: variable.variableUnit,
      VariableDescription: variable.variableDescription,
    }),

  /** Empty fields aren't sent, and the kernel keeps them. It reads the last two keys with small first letters here. */
  editVariable({ variableName, ...changed }: Partial<Variable>, newName = '') {
    const { expression, variableValue, variableDescription, variableType, variableUnit } = changed;
    return command('assignVariable', {
      VariableName: variableName,
      ...(newName && { NewName: newName }),
      ...(expression && { Expression: expression, VariableValue: variableValue }),
      ...(variableDescription && { VariableDescription: variableDescription }),
      ...(variableType && { variableType }),
      ...((variableUnit || variableType === 'Number') && { variableUnit: variableUnit ?? '' }),
    });
  },

  deleteVariable: ({ variableName }: Variable) => command('deleteVariable', { VariableName: variableName }),

  // ------------------------------------------- not called yet: for a list that the user edits

  getVariable: (name: string) => command('getVariable', { VariableName: name }),
  getAllVariables: () => [
    // The kernel wants an empty text where others have none.
    Object.assign(new KernelCommand('getAllVariables'), { Config: '' }),
  ],
};
