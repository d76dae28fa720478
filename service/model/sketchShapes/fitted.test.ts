import { expect, it } from 'vitest';
import { distance, type Vec2 } from '../geometry/flat.ts';
import { fitted } from './fitted.ts';
import { lengthOf, polyline, type Shape } from './shapes.ts';
import { withTangents } from './splines.ts';
import { away } from './spots.ts';

const ellipse: Shape = {
  kind: 'ellipse',
  points: [
    [5, 5],
    [5, 35],
  ],
  size: 15,
};
const wave = Array.from({ length: 20 }, (_, i): Vec2 => [10 * i, 12 * Math.sin(i)]);

it.each([
  ['an ellipse', 'ellipse', polyline(ellipse)],
  ['a part of one, drawn clockwise', 'ellipse', polyline({ ...ellipse, span: [1, 3] }).reverse()],
  ['one of uneven points', 'ellipse', polyline(ellipse).filter((_, i) => i % 3)],
  ['a long wave', 'spline', polyline({ kind: 'spline', points: withTangents(wave) })],
  ['a bend of few points', 'spline', [...wave.slice(0, 4)]],
])('follows %s all along', (_, kind, points) => {
  const shape = fitted(points);
  expect(shape.kind).toBe(kind);
  expect(Math.max(...points.map(here => Math.abs(away(shape, here))))).toBeLessThan(0.01);
  expect(
    Math.min(...shape.points.slice(1).map((to, i) => distance(to, shape.points[i] ?? to))),
  ).toBeGreaterThan(1e-3);
});

it('knows how long an ellipse is', () => {
  expect(lengthOf(ellipse)).toBeCloseTo(145.327, 3);
});
