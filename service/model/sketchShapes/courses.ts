// Lines, circles and arcs as if they had no ends. Where they meet is known without drawing them.
import {
  add,
  angleOf,
  cross,
  distance,
  dot,
  FULL,
  left,
  minus,
  times,
  unit,
  type Vec2,
  wrapped,
} from '../geometry/flat.ts';
import { type Round, roundOf, type Shape } from './shapes.ts';

/** What is nearer to each other than this touches. */
const NEAR = 1e-6;

export const isSimple = ({ kind }: Shape): boolean => kind === 'line' || kind === 'circle' || kind === 'arc';

/** On both sides of the place that is nearest to the centre. */
function onCircle({ center, x }: Round, middle: Vec2, along: Vec2): Vec2[] {
  const [radius, far] = [Math.hypot(...x), distance(center, middle)];
  if (Math.abs(radius - far) < NEAR) return [middle];
  if (far > radius) return [];
  const half = times(along, Math.sqrt(radius * radius - far * far));
  return [add(middle, half), minus(middle, half)];
}

export function meetings(a: Shape, b: Shape): Vec2[] {
  const [one, other] = [roundOf(a), roundOf(b)];
  if (one && other) {
    const gap = distance(one.center, other.center);
    if (gap < NEAR) return [];
    const [near, far] = [dot(one.x, one.x), dot(other.x, other.x)];
    const toward = unit(minus(other.center, one.center));
    const middle = add(one.center, times(toward, (gap * gap + near - far) / (2 * gap)));
    return onCircle(one, middle, left(toward));
  }
  if (a.kind !== 'line') return b.kind === 'line' ? meetings(b, a) : [];
  const [from, to] = a.points;
  const along = unit(minus(to, from));
  if (other) return onCircle(other, add(from, times(along, dot(along, minus(other.center, from)))), along);
  if (b.kind !== 'line') return [];
  const across = minus(b.points[1], b.points[0]);
  const turn = cross(along, across);
  return turn === 0 ? [] : [add(from, times(along, cross(minus(b.points[0], from), across) / turn))];
}

/** The numbers by which a point goes on a course. An arc comes to it again with each turn. */
export function placesOf(shape: Shape, point: Vec2): number[] {
  if (shape.kind === 'line') {
    const along = minus(shape.points[1], shape.points[0]);
    return [dot(along, minus(point, shape.points[0])) / dot(along, along)];
  }
  const { center, from, sweep } = roundOf(shape) as Round;
  const turn = wrapped(angleOf(minus(point, center)) - from);
  return [turn - FULL, turn, turn + FULL].map(angle => angle / sweep);
}
