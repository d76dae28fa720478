import { expect, it } from 'vitest';
import { fillPlane } from './fillPlane.ts';
import { areaOf } from './mesh.ts';
import type { Vec3 } from './vector.ts';

it('leaves a hole open that reaches a hair beyond the rim', () => {
  const rim = (left: number, right: number): Vec3[][] => [
    [
      [left, 0, 0],
      [right, 0, 0],
      [right, 7, 0],
      [left, 7, 0],
      [left, 0, 0],
    ],
  ];
  const mesh = fillPlane([0, 0, 1], [rim(0, 9), rim(-1e-6, 3)]);
  expect(mesh && areaOf(mesh)).toBeCloseTo(42);
});
