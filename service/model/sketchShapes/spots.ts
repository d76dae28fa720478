// Shapes, and the points of them that constraints bind.
import { add, cross, distance, minus, size, times, toward, unit, type Vec2 } from '../geometry/flat.ts';
import { at, nearest, type Round, roundOf, type Shape, type Spot, slopeAt } from './shapes.ts';

/** Which point of a shape is meant. */
export const Snap = {
  ALL: 0,
  POINT: 1,
  START: 2,
  END: 3,
  MIDDLE: 4,
  CENTER: 5,
  ON_CURVE: 7,
  START_TANGENT: 8,
  END_TANGENT: 9,
  KNOT: 10,
  ORIGIN: 20,
  QUARTER: 21,
} as const;

export const isEnd = ({ snap }: Pick<Spot, 'snap'>): boolean => snap === Snap.START || snap === Snap.END;

export function pointOf({ shape, snap, knot }: Spot): Vec2 {
  const { points } = shape;
  if (knot !== undefined) return points[knot] ?? [0, 0];
  if (snap === Snap.START || shape.kind === 'point') return at(shape, 0);
  if (snap === Snap.END) return at(shape, 1);
  if (snap === Snap.START_TANGENT) return points[0] ?? [0, 0];
  if (snap === Snap.END_TANGENT) return points.at(-1) ?? [0, 0];
  const round = roundOf(shape);
  if (!round || snap === Snap.MIDDLE) return at(shape, 0.5);
  if (snap < Snap.QUARTER) return round.center;
  const quarter = ((snap - Snap.QUARTER) * Math.PI) / 2;
  const [x, y] = toward(quarter);
  return add(round.center, add(times(round.x, x), times(round.y, y)));
}

export const isWhole = ({ shape, snap }: Spot): boolean => shape.kind !== 'point' && snap === Snap.ALL;

/** How far a point lies to the left of a curve's course at some place. */
export const asideOf = (shape: Shape, t: number, point: Vec2): number =>
  cross(unit(slopeAt(shape, t)), minus(point, at(shape, t)));

/** How far a point lies from the curve or from where it would run on. The sign tells the side. */
export function away(shape: Shape, point: Vec2): number {
  if (shape.kind === 'line') {
    const [from, to] = shape.points;
    return cross(unit(minus(to, from)), minus(point, from));
  }
  if (shape.kind === 'circle' || shape.kind === 'arc') {
    const { center, x } = roundOf(shape) as Round;
    return distance(center, point) - size(x);
  }
  if (shape.kind === 'point') return distance(shape.points[0], point);
  return asideOf(shape, nearest(shape, point), point);
}
