// Tells what leads straight to where constraints want curves from what goes a long way round, or spoils shapes.
import { cross, distance, minus, unit } from '../../geometry/flat.ts';
import { at, roundOf } from '../../sketchShapes/shapes.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { foldsSince } from './folds.ts';
import { extentOf, farthest, radiusOf } from './mover.ts';

type Curves = readonly SketchCurve[];

/** Who goes this many times as far as necessary goes a long way round. */
export const DETOUR = 3;

const isSqueezed = (before: SketchCurve, now: SketchCurve): boolean =>
  now.kind !== 'line' && extentOf(now) < 0.6 * extentOf(before);

const isSwollen = (before: SketchCurve, now: SketchCurve): boolean =>
  radiusOf(now) > 1.5 * radiusOf(before) + 1e-6;

/** An arc goes round if it has become longer or shorter by more than about 60 degrees. Between ends that stay it only swells. */
const isGoingRound = (before: SketchCurve, now: SketchCurve): boolean =>
  now.kind === 'arc' &&
  Math.abs((roundOf(now)?.sweep ?? 0) - (roundOf(before)?.sweep ?? 0)) > 1 &&
  [0, 1].some(end => distance(at(before, end), at(now, end)) > 1e-6);

/** A line leans if it has turned by more than about 20 degrees. */
function isLeaning(before: SketchCurve, now: SketchCurve): boolean {
  if (before.kind !== 'line' || now.kind !== 'line') return false;
  const [was, is] = [before, now].map(({ points: [from, to] }) => unit(minus(to, from)));
  return was !== undefined && is !== undefined && Math.abs(cross(was, is)) > 0.35;
}

export function detoursFrom(curves: Curves, constraints: readonly Constraint[], turned: ReadonlySet<number>) {
  const foldsIn = foldsSince(curves, constraints, turned);
  const lossesIn = (now: Curves) => [
    foldsIn(now),
    ...[isSqueezed, isSwollen, isGoingRound, isLeaning].map(
      isLost => now.filter((curve, i) => isLost(curves[i] ?? curve, curve)).length,
    ),
  ];
  return {
    isFolded: (now: Curves | undefined): boolean => now !== undefined && foldsIn(now) > 0,
    /** Whether curves have lost about as little as they do on the shortest way. */
    isStraightBeside(nearest: Curves | undefined): (now: Curves) => boolean {
      if (!nearest) return () => true;
      const [way, least] = [farthest(curves, nearest), lossesIn(nearest)];
      return now =>
        farthest(curves, now) <= DETOUR * way && lossesIn(now).every((loss, i) => loss <= (least[i] ?? 0));
    },
  };
}
