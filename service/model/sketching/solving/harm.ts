// What a shape suffers while others get what is asked of them: how far it goes, and whether it is bent or folded.
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { foldsSince } from './folds.ts';
import { extentOf, farthest } from './mover.ts';

type Curves = readonly SketchCurve[];

/** Who goes this many times as far as necessary goes a long way round. */
const DETOUR = 3;

/** Judges what may become of curves. */
export function judgeOf(curves: Curves, constraints: readonly Constraint[], turned: ReadonlySet<number>) {
  const foldsIn = foldsSince(curves, constraints, turned);
  const isSqueezed = (curve: SketchCurve, i: number) =>
    curve.kind !== 'line' && extentOf(curve) < 0.499 * extentOf(curves[i] ?? curve);
  const harmIn = (now: Curves) => ({
    way: farthest(curves, now),
    squeezed: now.filter(isSqueezed).length,
    folds: foldsIn(now),
  });
  return {
    foldsIn,
    /** Whether something is about as good as the least that has to happen. */
    isStraightBeside(nearest: Curves | undefined): (now: Curves) => boolean {
      const least = nearest && harmIn(nearest);
      return now => {
        const { way, squeezed, folds } = harmIn(now);
        return !least || (way <= DETOUR * least.way && squeezed <= least.squeezed && folds <= least.folds);
      };
    },
  };
}
