import { expect, test } from 'vitest';
import { inHalfWidth } from './readNumber.ts';

test.each([
  ['２０。5', '20.5'],
  ['－（１２．５＋３）＊2', '-(12.5+3)*2'],
  ['孔距（大）*2 - １', '孔距（大）*2 - 1'],
  ['sin(３0)', 'sin(30)'],
  ['１２×3÷2', '12*3/2'],
])('%s counts as %s', (typed, meant) => {
  expect(inHalfWidth(typed)).toBe(meant);
});
