import { add, distance, left, times, unit } from '../sketches/flat.ts';
import { at, isClosed, type Shape, slopeAt } from '../sketches/shapes.ts';
import { withTangents } from '../sketches/splines.ts';

/** Beside a curve, to the left of its own direction. An arc has no room for that much inside. Others get a spline. */
export function beside(curve: Shape, aside: number, pieces = 12): Shape | undefined {
  const shifted = (t: number) => add(at(curve, t), times(left(unit(slopeAt(curve, t))), aside));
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
