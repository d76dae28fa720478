import { expect, it } from 'vitest';
import type { Vec2 } from '../../geometry/flat.ts';
import { circle } from '../../sketchShapes/shapes.ts';
import { areaOf, fillAreas } from './areas.ts';

it('cuts hundreds of holes out of a plate without comparing all their points', () => {
  const places = Array.from(
    { length: 900 },
    (_, i): Vec2 => [10 * (i % 30) - 145, 10 * Math.floor(i / 30) - 145],
  );
  const curves = [circle([0, 0], 300), ...places.map(place => circle(place, 4))];
  const { points, triangles } = fillAreas(curves.map((curve, id) => ({ ...curve, id })));
  let area = 0;
  for (let i = 0; i < triangles.length; i += 3)
    area += Math.abs(areaOf(triangles.slice(i, i + 3).map(corner => points[corner] ?? [0, 0])));
  expect(area / (Math.PI * (300 ** 2 - 900 * 4 ** 2))).toBeCloseTo(1, 2);
});
