import { expect, it } from 'vitest';
import { negated, refusalOf } from './bounds.ts';

const open = { min: 0, minClosed: false, max: 360 };

it.each([
  [0, open, '请输入大于0的数值'],
  [0.001, open, undefined],
  [360, open, undefined],
  [360.5, open, '请输入不大于360的数值'],
  [0, negated(open), '请输入小于0的数值'],
  [-360, negated(open), undefined],
  [-361, negated(open), '请输入不小于-360的数值'],
  [-5, {}, undefined],
])('tells what is wrong with %d in %j', (value, bounds, refusal) => {
  expect(refusalOf(value, bounds)).toBe(refusal);
});
