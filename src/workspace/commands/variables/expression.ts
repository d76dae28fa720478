import { functions, evaluate as read } from '../../../modeldata/expression.ts';
import type { Variable } from './Variable.ts';

/** What can be put into an expression. The cursor goes on at `index`: between the parentheses of a function. */
export interface Prompt {
  text: string;
  index: number;
  variable?: Variable;
}

export const promptsOf = (variables: readonly Variable[]): Prompt[] => [
  ...Object.keys(functions).map(name => ({ text: `${name}()`, index: name.length + 1 })),
  ...variables.map(variable => ({
    text: variable.variableName,
    index: variable.variableName.length,
    variable,
  })),
];

/** Anything that doesn't read as a number. */
export const isExpression = (text: string) => Number.isNaN(Number(text));

/** The result of an expression, or the reason why it has none. */
export function evaluate(text: string, variables: readonly Variable[]): number | string {
  const known = new Map(variables.map(({ variableName, systemValue }) => [variableName, systemValue]));
  return read(text, name => known.get(name));
}
