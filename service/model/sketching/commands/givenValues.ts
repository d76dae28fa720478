// Values that the user gives: typed, or by the name of a document variable.
import { Refusal, type Run } from '../../commands/command.ts';
import type { GivenValue } from '../../state/sketch.ts';

type Value = { readonly variableValue: number; readonly variableName: string | null };

export function valueGiven({ state }: Run, given: Value | number): GivenValue {
  const { variableValue, variableName } =
    typeof given === 'number' ? { variableValue: given, variableName: null } : given;
  const variable = state.variables.find(({ VariableName }) => VariableName === variableName);
  if (variableName && !variable) throw new Refusal('变量不存在');
  const value = variable ? (variable.SystemValue ?? 0) : variableValue;
  return { value, variable };
}

export function sizeOf(run: Run, given: Value | number): GivenValue {
  const driven = valueGiven(run, given);
  if (!(driven.value > 0)) throw new Refusal('尺寸值无效');
  return driven;
}
