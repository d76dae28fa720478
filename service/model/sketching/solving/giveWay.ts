// Moves curves until constraints hold, by the first attempt that leads straight there.
import { distance, minus, type Vec2 } from '../../geometry/flat.ts';
import type { Shape } from '../../sketchShapes/shapes.ts';
import { away, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import { detoursFrom } from './detours.ts';
import { type Ease, easeIn } from './ease.ts';
import { fromElsewhere, withCorners } from './elsewhere.ts';
import { turnedBack } from './folds.ts';
import { extentOf, free, type Keeps, largestIn, linesIn, type Mover, mover, radiusOf } from './mover.ts';
import { AT_RADIUS } from './numbers.ts';
import type { Equation } from './solver.ts';
import { Unknowns, unmetIn } from './Unknowns.ts';

/** Made one after the other, until one leads straight to where all constraints are met. */
export type Attempts = (group: readonly SketchCurve[]) => readonly Keeps[];

export const freely: Attempts = () => [free];

type Curves = readonly SketchCurve[];

type Task = {
  readonly curves: Curves;
  readonly constraints: readonly Constraint[];
  /** Lines that come nearer to what is asked of them by turning. */
  readonly turned: ReadonlySet<number>;
};

const none: ReadonlySet<number> = new Set();

/**
 * Moves curves until constraints hold. Undefined when those contradict each other. The first result that is straight wins: it leads
 * at most `DETOUR` times as far as if everything gave way alike, and spoils no more.
 */
export function moved(
  curves: Curves,
  constraints: readonly Constraint[],
  attempts = freely,
): Curves | undefined {
  const turned = turnedBy(curves, constraints);
  const task = { curves, constraints, turned };
  const { isFolded, isStraightBeside } = detoursFrom(curves, constraints, turned);
  const alike = mover(curves, constraints, none, () => 1);
  const unturned = [2, 1].map(power => keepingDirections(curves, constraints, power));

  const shortest = withCorners(curves, unfoldedBy(alike, free, task), constraints);
  const isLost = !shortest || isFolded(shortest);
  const unfolded = isLost ? [...results(unturned, free, task)].find(result => !isFolded(result)) : undefined;
  const nearest = unfolded ?? shortest;
  const isStraight = isStraightBeside(nearest);
  for (const { result, isFirm } of candidates(task, attempts(curves), unturned, unfolded !== undefined))
    if (isFirm || isStraight(result)) return result;
  return nearest ?? fromElsewhere(curves, constraints);
}

/**
 * The results of one attempt after the other, first with lines that keep their length while they turn. Each that can lead anywhere is
 * made once more with lines that keep their directions. What is drawn beside curves that stand firm may go as far as it has to.
 */
function* candidates(
  task: Task,
  attempts: readonly Keeps[],
  unturned: readonly Mover[],
  isPossibleUnturned: boolean,
): Generator<{ readonly result: Curves; readonly isFirm: boolean }> {
  const { curves, constraints, turned } = task;
  for (const lines of turned.size > 0 ? [turned, none] : [none]) {
    const easily = mover(curves, constraints, lines, easeIn(constraints, lines));
    for (const keeps of attempts) {
      const isFirm = curves.some(curve => keeps(curve) === 'firm');
      let isPossible = isPossibleUnturned;
      for (const result of results([easily], keeps, task)) {
        yield { result, isFirm };
        isPossible = true;
      }
      if (isPossible) for (const result of results(unturned, keeps, task)) yield { result, isFirm: false };
    }
  }
}

/** What hardly changes beside the others needn't change at all, if they can do without. */
function* results(movers: readonly Mover[], keeps: Keeps, task: Task): Generator<Curves> {
  for (const movedBy of movers) {
    const result = unfoldedBy(movedBy, keeps, task);
    if (!result) continue;
    for (const steady of steadyIn(task.curves, result)) {
      const calmer = movedBy(curve =>
        steady.has(curve) && keeps(curve) === 'nothing' ? 'form' : keeps(curve),
      );
      if (calmer && isAsCalm(task.curves, result, calmer)) yield calmer;
    }
    yield result;
  }
}

/** A line that would turn back without having to moves as a whole instead, if the others can follow. */
function unfoldedBy(movedBy: Mover, keeps: Keeps, { curves, turned }: Task): Curves | undefined {
  const result = movedBy(keeps);
  const folded = result ? turnedBack(curves, result, turned) : none;
  if (folded.size === 0) return result;
  return movedBy(curve => (folded.has(curve.id) ? 'form' : keeps(curve))) ?? result;
}

/** Lines that change little beside the others, and those that change least. */
function steadyIn(before: Curves, now: Curves): ReadonlySet<SketchCurve>[] {
  const changes = now.map((curve, i) =>
    curve.kind === 'line' ? distance(headingOf(curve), headingOf(before[i] ?? curve)) : 0,
  );
  return [0.6, 0.25].flatMap(share => {
    const most = share * Math.max(...changes);
    if (!changes.some(change => change > 1e-6 && change < most)) return [];
    return new Set(before.filter(({ kind }, i) => kind === 'line' && (changes[i] ?? 0) < most));
  });
}

/** Whether rounds keep their radius as well as in another result, and lines the courses that they have kept there. */
function isAsCalm(before: Curves, other: Curves, now: Curves): boolean {
  const growthIn = (curves: Curves) =>
    curves.reduce((sum, curve, i) => sum + Math.abs(radiusOf(curve) - radiusOf(before[i] ?? curve)), 0);
  const isOnCourse = (line: Shape, curve = line) =>
    curve.points.every(point => Math.abs(away(line, point)) < 1e-6);
  const isLost = (line: Shape, i: number) =>
    line.kind === 'line' && isOnCourse(line, other[i]) && !isOnCourse(line, now[i]);
  return growthIn(now) < growthIn(other) + 1e-3 && !before.some(isLost);
}

const headingOf = ({ points: [from, to] }: Shape): Vec2 => (from && to ? minus(to, from) : [0, 0]);

/**
 * Lines keep their directions. With the power 2, the long ones become shorter before the short ones do; with 1, all shrink alike,
 * as they have to in an outline that was drawn much too large.
 */
function keepingDirections(curves: Curves, constraints: readonly Constraint[], power: number): Mover {
  const longest = largestIn(curves);
  const easeOf: Ease = (curve, i) => {
    if (curve.kind !== 'line' || i < AT_RADIUS) return 1;
    // Its length comes third, and its direction last.
    return i === AT_RADIUS ? 1e-2 * (extentOf(curve) / longest) ** power : 1e-4;
  };
  // It is rarely needed, and writing down all equations takes time.
  let movedBy: Mover | undefined;
  return keeps => {
    movedBy ??= mover(curves, constraints, linesIn(curves), easeOf);
    return movedBy(keeps);
  };
}

/** Lines that have to move for a constraint, and come nearer to it by turning than by becoming longer or shorter. */
function turnedBy(curves: Curves, constraints: readonly Constraint[]): Set<number> {
  const lines = linesIn(curves);
  const unknowns = new Unknowns(curves, lines);
  const isTurned = (id: number, { errors }: Equation) => {
    const here = errors(unknowns.numbers);
    const wrong = here.map(error => error / Math.hypot(...here));
    const [longer = 0, turned = 0] = unknowns
      .reads(id)
      .slice(AT_RADIUS)
      .map(at => {
        const beside = errors(unknowns.numbers.map((value, i) => value + (i === at ? 1e-3 : 0)));
        // What holds already doesn't count.
        return Math.abs(
          beside.reduce((sum, error, i) => sum + (error - (here[i] ?? 0)) * (wrong[i] ?? 0), 0),
        );
      });
    return turned > Math.max(1.5 * longer, 1e-6);
  };
  return new Set(
    unmetIn(curves, constraints).flatMap(one => {
      const equation = unknowns.equation(one, constraints);
      // What is asked of an end doesn't ask for another direction.
      const whole = one.on.filter(({ snap }) => snap === Snap.ALL || one.type === Kind.ANGLE);
      return whole.map(({ id }) => id).filter(id => lines.has(id) && isTurned(id, equation));
    }),
  );
}
