import { expect, test } from 'vitest';
import { evaluate, isExpression } from './expression.ts';
import type { Variable } from './Variable.ts';

const variable = (variableName: string, systemValue: number): Variable => ({
  variableName,
  systemValue,
  expression: '',
  variableValue: systemValue,
  variableType: 'Length',
  variableUnit: 'mm',
  variableDescription: '',
});
const variables = [variable('D1', 12), variable('D10', 5), variable('深度', 8), variable("'壁-厚'", 3)];

test.each([
  ['D1*2', 24],
  ['D10 + D1', 17],
  ['深度 - 2 - 1', 5],
  ['2+3*4', 14],
  ['-(2+3) / -2', 2.5],
  ['48/4/2', 6],
  ['D1-(-D10)', 17],
  ['sin(30)*-D1', -6],
  ['2e-3*D1', 0.024],
  ["'壁-厚' * 2", 6],
  ['sqrt(D1*D1 + D10*D10)', 13],
  ['sin(30)', 0.5],
  ['tan(45)*sin(180)', 0],
  // Invalid expressions give a reason.
  ['D2*2', '没有变量“D2”'],
  ['D1*', '请检查表达式'],
  ['(D1', '请检查表达式'],
  ['D1 2', '请检查表达式'],
  ['sin()', '请检查表达式'],
  ['D1/0', '请检查表达式'],
  ['sqrt(0-1)', '请检查表达式'],
])('%s gives %s', (text, result) => {
  expect(evaluate(text, variables)).toBe(result);
});

test.each([
  ['', false],
  [' 12.5 ', false],
  ['D1*2', true],
  ['sin(30)', true],
])('"%s" is an expression: %s', (text, result) => {
  expect(isExpression(text)).toBe(result);
});
