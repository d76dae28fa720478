// The document's variables.
import { type Command, changing, Refusal } from './command.ts';
import type { Plain } from './records.ts';

/** Enough of expressions for a developer's machine: numbers, and other variables by their names. */
function evaluate(expression: string, variables: readonly Plain<'VariableData'>[]): number {
  const known = variables.find(({ VariableName }) => VariableName === expression.trim());
  const value = known?.VariableValue ?? Number(expression);
  if (Number.isNaN(value)) throw new Refusal('表达式无效');
  return value;
}

export const variableCommands: Record<string, Command> = {
  createVariable: changing(
    (state, { VariableName, Expression, VariableType, VariableUnit, VariableDescription }) => {
      if (state.variables.some(variable => variable.VariableName === VariableName))
        throw new Refusal('变量已存在');
      const VariableValue = evaluate(String(Expression), state.variables);
      const variable = {
        VariableName,
        VariableExpression: String(Expression),
        VariableValue,
        SystemValue: VariableValue,
        VariableType,
        VariableUnit,
        VariableDescription,
      };
      return { ...state, variables: [...state.variables, variable] };
    },
    'attribute',
  ),

  assignVariable: changing(
    (state, { VariableName, Expression, VariableDescription, variableType, variableUnit }) => {
      const old = state.variables.find(variable => variable.VariableName === VariableName);
      if (!old) throw new Refusal('变量不存在');
      const value = Expression === undefined ? undefined : evaluate(String(Expression), state.variables);
      const changed = {
        ...old,
        ...(value !== undefined && {
          VariableExpression: String(Expression),
          VariableValue: value,
          SystemValue: value,
        }),
        ...(VariableDescription && { VariableDescription }),
        ...(variableType && { VariableType: variableType }),
        ...(variableUnit !== undefined && { VariableUnit: variableUnit }),
      };
      return {
        ...state,
        variables: state.variables.map(variable => (variable === old ? changed : variable)),
      };
    },
    'attribute',
  ),

  deleteVariable: changing(
    (state, { VariableName }) => ({
      ...state,
      variables: state.variables.filter(variable => variable.VariableName !== VariableName),
    }),
    'attribute',
  ),
};
