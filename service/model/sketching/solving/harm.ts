// What a shape suffers while others get what is asked of them: how far it goes, and whether it is bent or folded.
import { size } from '../../geometry/flat.ts';
import { lengthOf, roundOf, type Shape } from '../../sketchShapes/shapes.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { foldsSince, turnedBack } from './folds.ts';
import { farthest } from './mover.ts';

type Curves = readonly SketchCurve[];

/** Who goes this many times as far as necessary goes a long way round. */
const DETOUR = 3;

/** Arcs that become this many times as long or as short have been bent for others. */
const BENT = Math.log(1.25);

const sizesOf = (shape: Shape): number[] => [size(roundOf(shape)?.x ?? [1, 0]), lengthOf(shape)];

/** How much longer or shorter an arc has become, or its radius. */
function bendOf(before: SketchCurve, now: SketchCurve): number {
  if (!roundOf(now)) return 0;
  const old = sizesOf(before);
  return Math.max(...sizesOf(now).map((value, i) => Math.abs(Math.log(value / (old[i] ?? value)))));
}

/** Judges what may become of curves. Lines that have to turn, and arcs of which something is asked, are in their rights. */
export function judgeOf(
  curves: Curves,
  constraints: readonly Constraint[],
  unmet: readonly Constraint[],
  turned: ReadonlySet<number>,
) {
  const foldsIn = foldsSince(curves, constraints, turned);
  const asked = new Set(unmet.flatMap(({ on }) => on.map(({ id }) => id)));
  const bends = (now: Curves) =>
    now.map((curve, i) => (asked.has(curve.id) ? 0 : bendOf(curves[i] ?? curve, curve)));
  const harmIn = (now: Curves) => ({
    way: farthest(curves, now),
    bend: Math.max(0, ...bends(now)),
    folds: foldsIn(now),
  });
  return {
    foldsIn,
    /** The curves that would rather move as a whole. */
    hurtIn(now: Curves): ReadonlySet<number> {
      const bent = bends(now).flatMap((bend, i) => (bend > BENT ? (now[i]?.id ?? 0) : []));
      return new Set([...turnedBack(curves, now, turned), ...bent]);
    },
    /** Whether something is about as good as the least that has to happen. */
    isStraightBeside(nearest: Curves | undefined): (now: Curves) => boolean {
      const least = nearest && harmIn(nearest);
      return now => {
        const { way, bend, folds } = harmIn(now);
        return (
          !least ||
          (way <= DETOUR * least.way && bend <= Math.max(BENT, 1.1 * least.bend) && folds <= least.folds)
        );
      };
    },
  };
}
