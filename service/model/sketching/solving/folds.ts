// Shapes that have folded or collapsed, although their constraints hold.
import { cross, dot, minus, unit, type Vec2 } from '../../geometry/flat.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';

const along = ({ kind, points: [from, to] }: SketchCurve): Vec2 | undefined =>
  kind === 'line' && from && to ? minus(to, from) : undefined;

/**
 * Lines that point back now without having to turn. One that was so short that it could as well point the other way has only
 * grown.
 */
export function turnedBack(
  before: readonly SketchCurve[],
  now: readonly SketchCurve[],
  turned: ReadonlySet<number>,
): Set<number> {
  const old = new Map(before.map(curve => [curve.id, along(curve)]));
  const pointsBack = (curve: SketchCurve) => {
    const [was, is] = [old.get(curve.id), along(curve)];
    return was && is && dot(was, is) < -dot(is, is) / 4;
  };
  return new Set(now.flatMap(curve => (!turned.has(curve.id) && pointsBack(curve) ? curve.id : [])));
}

/** How many corners between lines are flat. */
export function flatCorners(curves: readonly SketchCurve[], constraints: readonly Constraint[]): number {
  const headings = new Map(curves.map(curve => [curve.id, along(curve)]));
  const isFlat = ({ type, on }: Constraint) => {
    const [a, b] = on.map(({ id }) => headings.get(id));
    return type === Kind.COINCIDENCE && a && b && Math.abs(cross(unit(a), unit(b))) < 1e-6;
  };
  return constraints.filter(isFlat).length;
}
