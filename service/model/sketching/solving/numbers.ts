// Curves as rows of numbers, which the solver changes.
// All of them are lengths, so that none changes more easily than another.
import { add, angleOf, between, distance, minus, size, toward, type Vec2 } from '../../geometry/flat.ts';
import { type Round, roundOf, type Shape } from '../../sketchShapes/shapes.ts';

/** Where the radius stands: after the centre, and before the ends of an arc. A line with a lever has half its length there. */
export const AT_RADIUS = 2;

/**
 * An arc as its centre, its radius, and how far around its ends lie. A line with a lever goes around its middle like that,
 * as far as the end of its lever does. The tangents of a spline go by their ends, and the tip of an ellipse by its centre.
 */
export function numbersOf(shape: Shape, lever = 0): number[] {
  if (lever && shape.kind === 'line') {
    const [from, to] = shape.points;
    return [...between(from, to), distance(from, to) / 2, angleOf(minus(to, from)) * lever];
  }
  if (shape.kind === 'arc') {
    const { center, x, from, sweep } = roundOf(shape) as Round;
    const radius = size(x);
    return [...center, radius, from * radius, (from + sweep) * radius];
  }
  const points = relative(shape, minus);
  return [...points.flat(), ...('size' in shape ? [shape.size] : [])];
}

export function withNumbers<T extends Shape>(shape: T, numbers: ArrayLike<number>, first = 0, lever = 0): T {
  const at = (i: number): Vec2 => [numbers[first + i] ?? 0, numbers[first + i + 1] ?? 0];
  if (lever && shape.kind === 'line') {
    const [middle, [radius, around]] = [at(0), at(AT_RADIUS)];
    const half = toward(around / lever, radius);
    return { ...shape, points: [minus(middle, half), add(middle, half)] };
  }
  if (shape.kind === 'arc') {
    const [center, radius] = [at(0), Math.max(numbers[first + AT_RADIUS] ?? 0, 0)];
    const before = distance(shape.points[0], shape.points[1]);
    const ends = at(3).map(around => add(center, toward(around / before, radius)));
    return { ...shape, points: [center, ...ends] };
  }
  const points = relative({ kind: shape.kind, points: shape.points.map((_, i) => at(2 * i)) }, add);
  if ('size' in shape) return { ...shape, points, size: numbers[first + 2 * points.length] ?? 0 };
  return { ...shape, points };
}

/** Some points go along with others of the same curve. */
function relative(
  { kind, points }: { readonly kind: string; readonly points: readonly Vec2[] },
  shift: (point: Vec2, by: Vec2) => Vec2,
): readonly Vec2[] {
  if (kind === 'spline') return tips(points, shift);
  const [center, tip] = points;
  return kind === 'ellipse' && center && tip ? [center, shift(tip, center)] : points;
}

function tips(points: readonly Vec2[], shift: (tip: Vec2, by: Vec2) => Vec2): readonly Vec2[] {
  const [first, start, end, last] = [points[0], points[1], points.at(-2), points.at(-1)];
  if (!first || !start || !end || !last) return points;
  return [shift(first, start), ...points.slice(1, -1), shift(last, end)];
}
