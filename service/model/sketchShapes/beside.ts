// Curves at a distance from others.
import { add, distance, left, times, unit, type Vec2 } from '../geometry/flat.ts';
import { at, isClosed, type Shape, slopeAt } from './shapes.ts';
import { withTangents } from './splines.ts';
import { asideOf } from './spots.ts';

export const pointBeside = (curve: Shape, aside: number, t: number): Vec2 =>
  add(at(curve, t), times(left(unit(slopeAt(curve, t))), aside));

/** Beside a curve, to the left of its own direction. An arc has no room for that much inside. Others get a spline. */
export function beside(curve: Shape, aside: number, pieces = 12): Shape | undefined {
  const shifted = (t: number) => pointBeside(curve, aside, t);
  if (curve.kind === 'line') return { ...curve, points: [shifted(0), shifted(1)] };
  if (curve.kind === 'circle' || curve.kind === 'arc') {
    const radius = distance(curve.points[0], at(curve, 0));
    if (radius - aside < 1e-6) return undefined;
    if (curve.kind === 'circle') return { ...curve, size: radius - aside };
    return { ...curve, points: [curve.points[0], shifted(0), shifted(1)] };
  }
  const closed = isClosed(curve);
  const places = Array.from({ length: closed ? pieces : pieces + 1 }, (_, i) => i / pieces);
  return { kind: 'spline', points: withTangents(places.map(shifted), closed), closed };
}

/**
 * A spline beside a curve gets more points only if it would miss the distance by a fiftieth: each of them is in the way of a
 * finger that means the curve.
 */
export function fittedBeside(curve: Shape, aside: number, pieces = 12): Shape | undefined {
  const [copy, finer] = [pieces, 2 * pieces].map(count => beside(curve, aside, count));
  if (copy?.kind !== 'spline' || finer?.kind !== 'spline' || pieces > 40) return copy;
  const misses = finer.points
    .slice(1, -1)
    .some((point, i) => Math.abs(asideOf(copy, i / (2 * pieces), point)) > Math.abs(aside) / 50);
  return misses ? fittedBeside(curve, aside, Math.round((4 / 3) * pieces)) : copy;
}
