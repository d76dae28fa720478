// Other places from which the solver may start: it goes downhill, and may end in a hollow.
import { add, distance, minus, times, unit } from '../../geometry/flat.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import type { Ease } from './ease.ts';
import { bentAgain, foldsSince, turnedBack, turnedCorners } from './folds.ts';
import { extentOf, free, largestIn, linesIn, mover } from './mover.ts';
import { AT_RADIUS } from './numbers.ts';
import { unmetIn } from './Unknowns.ts';

const none: ReadonlySet<number> = new Set();

/** Where a corner goes flat, the solver may as well bend it the other way. It starts once more from how it was bent before. */
export function withCorners(
  curves: readonly SketchCurve[],
  result: readonly SketchCurve[] | undefined,
  constraints: readonly Constraint[],
): readonly SketchCurve[] | undefined {
  const turned = result ? turnedCorners(curves, result, constraints) : [];
  if (!result || turned.length === 0) return result;
  const bent = mover(bentAgain(curves, result, turned), constraints, none, () => 1)(free);
  const foldsIn = foldsSince(curves, constraints, none);
  return bent && foldsIn(bent) < foldsIn(result) ? bent : result;
}

/** Arcs that are to touch where they are joined, with that joint on the line between their centres. */
function touching(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  { type, on }: Constraint,
): (readonly SketchCurve[])[] {
  const joint = constraints.find(
    one => one.type === Kind.COINCIDENCE && on.every(({ id }) => one.on.some(place => place.id === id)),
  );
  const [a, b] = on
    .flatMap(({ id }) => curves.filter(({ id: own, kind }) => own === id && kind === 'arc'))
    .sort((a, b) => extentOf(a) - extentOf(b));
  const [center, other, end] = [a?.points[0], b?.points[0], a?.points[1]];
  if (type !== Kind.TANGENT || !joint || !center || !other || !end) return [];
  const way = times(unit(minus(other, center)), distance(center, end));
  return [way, times(way, -1)].map(side =>
    curves.map((curve): SketchCurve => {
      const place = joint.on.find(({ id }) => id === curve.id);
      if (curve.kind !== 'arc' || !place) return curve;
      const [own, from, to] = curve.points;
      const at = add(center, side);
      return { ...curve, points: place.snap === Snap.START ? [own, at, to] : [own, from, at] };
    }),
  );
}

/**
 * The solver goes downhill, and may end in a hollow. Small arcs would shrink to a point there, unless large ones give way before
 * them. A line that was squeezed until it pointed back a little has to point ahead again. And lines that would shrink while their ends
 * go ahead may turn about their middles.
 */
export function fromElsewhere(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
): readonly SketchCurve[] | undefined {
  const unmet = unmetIn(curves, constraints);
  const concerned = new Set(unmet.flatMap(({ on }) => on.map(({ id }) => id)));
  const turned = curves.flatMap(line => {
    if (line.kind !== 'line' || !concerned.has(line.id)) return [];
    const [from, to] = line.points;
    return [curves.map(curve => (curve === line ? { ...line, points: [to, from] as const } : curve))];
  });
  const largest = largestIn(curves);
  const easeOf: Ease = (curve, i) =>
    curve.kind === 'arc' && i === AT_RADIUS ? (extentOf(curve) / largest) ** 2 : 1;
  const others = [...turned, ...unmet.flatMap(one => touching(curves, constraints, one))];
  const starts = [[curves], ...others.map(start => [start] as const), [curves, linesIn(curves)]] as const;
  for (const [start, around] of starts) {
    const result = mover(start, constraints, around, easeOf)(free);
    if (result && turnedBack(curves, result, none).size === 0) return result;
  }
  return undefined;
}
