import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { placementMatrix } from '../../scene/placement.ts';
import { anglesOf, type Fields, type Movement, movementOf, noMove, transformOf } from './movement.ts';

const fields = { offsets: [10, 0, -5], angles: [0, 0, 90], origin: [10, 0, 3] } as const;

it.each<[string, Movement, number[]]>([
  ['moves by the offsets alone', { ...fields, turning: false }, [1, 0, 0, 0, 1, 0, 0, 0, 1, 10, 0, -5]],
  [
    'turns by the angles alone, about a point',
    { ...fields, turning: true },
    [0, 1, 0, -1, 0, 0, 0, 0, 1, 10, -10, 0],
  ],
])('%s', (_, movement, numbers) => {
  transformOf(movement).forEach((number, i) => {
    expect(number).toBeCloseTo(numbers[i] ?? Number.NaN, 9);
  });
});

it.each<Movement>([
  { ...noMove, offsets: [1, 2, 3], origin: [5, 6, 7] },
  { ...noMove, turning: true, angles: [20, -30, 40], origin: [5, 6, 7] },
  // The middle of the face stands beside the axis.
  { ...noMove, turning: true, angles: [0, 0, 40], origin: [105, 6, 7] },
  { ...noMove, turning: true, angles: [180, 0, 0], origin: [5, 90, 7] },
])('reads the fields from what the kernel has kept of %j', movement => {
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
  const frame = placementMatrix(transformOf({ ...noMove, turning: true, angles: after }));
  expect(anglesOf(frame, before)).toEqual(after);
});
