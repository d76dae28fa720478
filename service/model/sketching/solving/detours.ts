// Tells what leads straight to where constraints want curves from what goes a long way round, or spoils shapes.
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { foldsSince } from './folds.ts';
import { extentOf, farthest } from './mover.ts';

type Curves = readonly SketchCurve[];

/** Who goes this many times as far as necessary goes a long way round. */
const DETOUR = 3;

export function detoursFrom(curves: Curves, constraints: readonly Constraint[], turned: ReadonlySet<number>) {
  const foldsIn = foldsSince(curves, constraints, turned);
  const isSqueezed = (curve: SketchCurve, i: number) =>
    curve.kind !== 'line' && extentOf(curve) < 0.499 * extentOf(curves[i] ?? curve);
  const lossOf = (now: Curves) => ({
    way: farthest(curves, now),
    squeezed: now.filter(isSqueezed).length,
    folds: foldsIn(now),
  });
  return {
    isFolded: (now: Curves | undefined): boolean => now !== undefined && foldsIn(now) > 0,
    /** Whether curves have lost about as little as they do on the shortest way. */
    isStraightBeside(nearest: Curves | undefined): (now: Curves) => boolean {
      const least = nearest && lossOf(nearest);
      return now => {
        const { way, squeezed, folds } = lossOf(now);
        return !least || (way <= DETOUR * least.way && squeezed <= least.squeezed && folds <= least.folds);
      };
    },
  };
}
