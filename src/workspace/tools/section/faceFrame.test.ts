import { Matrix4 } from 'three';
import { expect, it } from 'vitest';
import { received } from '../../model/testPart.ts';
import { frameOfFace } from './faceFrame.ts';

type Numbers = readonly [x: number, y: number, z: number];

const face = (MinCorner: Numbers, MaxCorner: Numbers, Norm: Numbers) =>
  received({
    Status: 0,
    Data: {
      kind: 'ElementData',
      A: { Geometry: { Box: { MinCorner, MaxCorner } }, Surface: { kind: 'PlaneSurfaceData', Norm } },
    },
  });
const numbers = (frame?: Matrix4) => frame?.elements.map(number => Math.round(number * 1000) / 1000 + 0);

it.each<[string, Numbers, Numbers[]]>([
  [
    'upright',
    [0, 1, 0],
    [
      [0, 1, 0],
      [1, 0, 0],
      [0, 0, -1],
    ],
  ],
  [
    'lying',
    [0, 0, 1],
    [
      [0, 0, 1],
      [0, 1, 0],
      [-1, 0, 0],
    ],
  ],
])('stands in the middle of a face whose normal is %s', (_, norm, axes) => {
  const frame = frameOfFace(face([0, 0, 0], [10, 20, 30], norm), null);
  expect(numbers(frame)).toEqual([...axes.flatMap(axis => [...axis, 0]), 5, 10, 15, 1]);
});

it('lies in a slanting face, and where its instance stands', () => {
  // A triangle with corners on the axes: the middle of its box lies above it.
  const slanting = face([0, 0, 0], [30, 30, 30], [1, 1, 1]);
  const placed = { getMatrixWorld: () => new Matrix4().makeTranslation(100, 0, 0) };
  const frame = frameOfFace(slanting, placed as never, [30, 0, 0]);
  expect(numbers(frame)?.slice(12, 15)).toEqual([110, 10, 10]);
});

it('gives no plane for what has none', () => {
  expect(frameOfFace(received({ Status: 1 }), null)).toBeUndefined();
});
