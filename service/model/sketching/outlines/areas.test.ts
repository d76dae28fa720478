import { expect, it } from 'vitest';
import type { Vec2 } from '../../geometry/flat.ts';
import { arc, circle, line, type Shape } from '../../sketchShapes/shapes.ts';
import { fillAreas } from './areas.ts';
import { areaOf } from './chains.ts';

function filled(shapes: readonly Shape[]): number {
  const { points, triangles } = fillAreas(shapes.map((shape, id) => ({ ...shape, id })));
  let area = 0;
  for (let i = 0; i < triangles.length; i += 3)
    area += Math.abs(areaOf(triangles.slice(i, i + 3).map(corner => points[corner] ?? [0, 0])));
  return area;
}

function rectangle(left: number, below: number, right: number, above: number): Shape[] {
  const corners: Vec2[] = [
    [left, below],
    [right, below],
    [right, above],
    [left, above],
  ];
  return corners.map((from, i) => line(from, corners[(i + 1) % 4] ?? from));
}

it('cuts hundreds of holes out of a plate without comparing all their points', () => {
  const places = Array.from(
    { length: 900 },
    (_, i): Vec2 => [10 * (i % 30) - 145, 10 * Math.floor(i / 30) - 145],
  );
  const area = filled([circle([0, 0], 300), ...places.map(place => circle(place, 4))]);
  expect(area / (Math.PI * (300 ** 2 - 900 * 4 ** 2))).toBeCloseTo(1, 2);
});

it.each<[string, number, ...Shape[][]]>([
  ['a T', 600, rectangle(0, 20, 40, 30), rectangle(15, 10, 35, 20)],
  ['two of different heights with a common corner', 2000, rectangle(0, 0, 40, 20), rectangle(40, 0, 80, 30)],
  ['a cross', 500, rectangle(0, 10, 30, 20), rectangle(10, 0, 20, 30)],
  ['one drawn twice', 600, rectangle(0, 0, 20, 30), rectangle(0, 0, 20, 30)],
  [
    'a plate with a line through its hole',
    800,
    rectangle(0, 0, 30, 30),
    rectangle(10, 10, 20, 20),
    [line([0, 15], [30, 15])],
  ],
  [
    'a bow that lies on a side',
    900 + 50 * Math.PI,
    rectangle(0, 0, 30, 30),
    [arc([15, 30], [25, 30], [5, 30]), line([5, 30], [25, 30])],
  ],
  [
    'a tab that leans against a plate, with a hole',
    900 + 200 - 16,
    rectangle(0, 0, 30, 30),
    [line([5, 30], [5, 40]), line([5, 40], [25, 40]), line([25, 40], [25, 30])],
    rectangle(10, 33, 14, 37),
  ],
  [
    'two bosses and the web between them',
    2 * 100 * Math.PI + 800 - 100 * Math.PI,
    [circle([0, 0], 10), circle([40, 0], 10), line([0, 10], [40, 10]), line([0, -10], [40, -10])],
  ],
  [
    'a plate with a hole that touches its sides',
    42.5 * 32.6 - Math.PI * 16.3 ** 2,
    rectangle(17.5, 0, 60, 32.6),
    [circle([33.8, 16.3], 16.3)],
  ],
  [
    'a plate with an L cut out and a hole in its angle',
    8000 - 850 - 100 * Math.PI,
    rectangle(0, 0, 100, 80),
    [line([20, 20], [70, 20]), line([70, 20], [70, 30]), line([70, 30], [30, 30])],
    [line([30, 30], [30, 65]), line([30, 65], [20, 65]), line([20, 65], [20, 20])],
    [circle([40, 40], 10)],
  ],
  [
    'an angle with a strut',
    100 + 75,
    [line([0, 0], [30, 10]), line([30, 10], [5, 5]), line([5, 5], [10, 30]), line([10, 30], [0, 0])],
    [line([17.5, 7.5], [7.5, 17.5])],
  ],
  [
    'two that touch with a corner',
    150 + 82.5,
    [line([0, 0], [30, 0]), line([30, 0], [0, 10]), line([0, 10], [0, 0])],
    [line([13.5, 5.5], [30, 10]), line([30, 10], [30, 20]), line([30, 20], [13.5, 5.5])],
  ],
  ['a plate with a line that leads out of it', 900, rectangle(0, 0, 30, 30), [line([15, 15], [15, 50])]],
])('fills %s once, as a whole', (_, area, ...outlines) => {
  expect(filled(outlines.flat()) / area).toBeCloseTo(1, 2);
});
