import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';

export const VariableType = { Length: 'Length', Angle: 'Angle', Number: 'Number' } as const;
export type VariableType = (typeof VariableType)[keyof typeof VariableType];

/** A named value of the document, which dimensions and other variables refer to. */
export interface Variable {
  variableName: string;
  expression: string;
  /** A text with five decimals once the kernel has changed it: its commands take either. */
  variableValue: number | string;
  systemValue: number;
  variableType: VariableType | '';
  variableUnit: string;
  variableDescription: string;
}

export function parseVariable(data: Node<'VariableData'>): Variable {
  return {
    variableName: ModelDataReader.getVariableName(data) ?? '',
    expression: ModelDataReader.getVariableExpression(data) ?? '',
    variableValue: ModelDataReader.getVariableValue(data) ?? 0,
    systemValue: ModelDataReader.getSystemValue(data) ?? 0,
    variableType: (ModelDataReader.getVariableType(data) ?? '') as Variable['variableType'],
    variableUnit: ModelDataReader.getVariableUnit(data) ?? '',
    variableDescription: ModelDataReader.getVariableDescription(data) ?? '',
  };
}
