import { expect, test } from 'vitest';
import { lineThrough } from './lineThrough.ts';

test.each([
  [[], 0],
  [[1, 2, 3], 0],
  [[1, 2, 3, 4, 5, 6, 7, 8, 9], 2],
])('%j makes %i pieces of a line', (points, count) => {
  expect(lineThrough(points).instanceCount).toBe(count);
});
