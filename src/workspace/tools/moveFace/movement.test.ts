import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { placementMatrix } from '../../scene/placement.ts';
import { type Fields, frameOf, movementOf, movementTo, noMove, transformOf } from './movement.ts';

it.each<[string, Parameters<typeof transformOf>[0], number[]]>([
  ['moves', { ...noMove, offsets: [10, 0, -5] }, [1, 0, 0, 0, 1, 0, 0, 0, 1, 10, 0, -5]],
  [
    'turns about a point',
    { ...noMove, angles: [0, 0, 90], origin: [10, 0, 3] },
    [0, 1, 0, -1, 0, 0, 0, 0, 1, 10, -10, 0],
  ],
])('%s', (_, movement, numbers) => {
  transformOf(movement).forEach((number, i) => {
    expect(number).toBeCloseTo(numbers[i] ?? Number.NaN, 9);
  });
});

it('reads the fields from what the kernel has kept', () => {
  const movement = { offsets: [1, 2, 3], angles: [20, -30, 40], origin: [5, 6, 7] } as const;
  expect(movementOf(placementMatrix(transformOf(movement)), new Vector3(5, 6, 7))).toEqual(movement);
});

it.each<[Fields, Fields]>([
  [
    [0, 88, 0],
    [0, 100, 0],
  ],
  [
    [170, 0, 0],
    [190, 0, 0],
  ],
  [
    [350, 0, 0],
    [365, 0, 0],
  ],
  [
    [0, 0, 0],
    [-30, 0, 0],
  ],
])('goes on counting from %j to %j', (before, after) => {
  const frame = frameOf({ ...noMove, angles: after });
  expect(movementTo(frame, { ...noMove, angles: before }).angles).toEqual(after);
});
