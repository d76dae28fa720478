// Moves curves until constraints hold, and decides which of them give way.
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
import type { Equation } from './solver.ts';
import { Unknowns, unmetIn } from './Unknowns.ts';

/** Tried one after the other until all constraints can be met. */
export type Attempts = (group: readonly SketchCurve[]) => readonly Keeps[];

export const freely: Attempts = () => [free];

type Curves = readonly SketchCurve[];

const none: ReadonlySet<number> = new Set();

/**
 * Moves curves until constraints hold. Undefined when those contradict each other. Each attempt is made with lines that keep
 * their length while they turn, and then with others. Where one folds the shape, that keeps its form as well as it can. Where
 * all lead a long way round, everything gives way alike.
 */
export function moved(
  curves: Curves,
  constraints: readonly Constraint[],
  attempts = freely,
): Curves | undefined {
  const unmet = unmetIn(curves, constraints);
  const turned = turnedBy(unmet, curves, constraints);
  const resultsBy = (movedBy: Mover, keeps: Keeps) => results(curves, turned, movedBy, keeps);
  const keeping: Mover[] = [];
  function* inForm(keeps: Keeps): Generator<Curves> {
    for (const power of [2, 1]) {
      keeping[power] ??= keepingForm(curves, constraints, power);
      yield* resultsBy(keeping[power], keeps);
    }
  }
  const { isFolded, isStraightBeside } = detoursFrom(curves, constraints, turned);
  const shortest = [
    ...resultsBy(
      mover(curves, constraints, none, () => 1),
      free,
    ),
  ].at(-1);
  const bent = withCorners(curves, shortest, constraints);
  const unfolded = !bent || isFolded(bent) ? [...inForm(free)].find(result => !isFolded(result)) : undefined;
  const nearest = unfolded ?? bent;
  const isStraight = isStraightBeside(nearest);
  for (const lines of turned.size > 0 ? [turned, none] : [none]) {
    const movedBy = mover(curves, constraints, lines, easeIn(constraints, lines));
    for (const keeps of attempts(curves)) {
      const isFirm = curves.some(curve => keeps(curve) === 'all');
      let isPossible = unfolded !== undefined;
      for (const result of resultsBy(movedBy, keeps)) {
        if (isFirm || isStraight(result)) return result;
        isPossible = true;
      }
      if (isPossible) for (const result of inForm(keeps)) if (isStraight(result)) return result;
    }
  }
  return nearest ?? fromElsewhere(curves, constraints);
}

/**
 * A line that would turn back without having to moves as a whole instead, if the others can follow. What hardly changes beside
 * the others needn't change at all, if they can do without.
 */
function* results(
  curves: Curves,
  turned: ReadonlySet<number>,
  movedBy: Mover,
  keeps: Keeps,
): Generator<Curves> {
  const first = movedBy(keeps);
  if (!first) return;
  const folded = turnedBack(curves, first, turned);
  const unfolding: Keeps = curve => (folded.has(curve.id) ? 'form' : keeps(curve));
  const result = (folded.size > 0 && movedBy(unfolding)) || first;
  const changes = result.map((curve, i) =>
    curve.kind === 'line' ? distance(headingOf(curve), headingOf(curves[i] ?? curve)) : 0,
  );
  for (const share of [0.6, 0.25]) {
    const most = share * Math.max(...changes);
    if (!changes.some(change => change > 1e-6 && change < most)) continue;
    const steady = new Set(curves.filter(({ kind }, i) => kind === 'line' && (changes[i] ?? 0) < most));
    const calmer = movedBy(curve =>
      keeps(curve) === 'nothing' && steady.has(curve) ? 'form' : keeps(curve),
    );
    if (calmer && isAsCalm(curves, result, calmer)) yield calmer;
  }
  yield result;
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
function keepingForm(curves: Curves, constraints: readonly Constraint[], power: number): Mover {
  const longest = largestIn(curves);
  const easeOf: Ease = (curve, i) => {
    if (curve.kind !== 'line' || i < 2) return 1;
    return i === 2 ? 1e-2 * (extentOf(curve) / longest) ** power : 1e-4;
  };
  return mover(curves, constraints, linesIn(curves), easeOf);
}

/** Lines that have to move for a constraint, and come nearer to it by turning than by becoming longer or shorter. */
function turnedBy(
  unmet: readonly Constraint[],
  curves: Curves,
  constraints: readonly Constraint[],
): Set<number> {
  const lines = linesIn(curves);
  const unknowns = new Unknowns(curves, lines);
  const isTurned = (id: number, { errors }: Equation) => {
    const here = errors(unknowns.numbers);
    const wrong = here.map(error => error / Math.hypot(...here));
    const [longer = 0, turned = 0] = unknowns
      .reads(id)
      .slice(2)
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
    unmet.flatMap(one => {
      const equation = unknowns.equation(one, constraints);
      // What is asked of an end doesn't ask for another direction.
      const whole = one.on.filter(({ snap }) => snap === Snap.ALL || one.type === Kind.ANGLE);
      return whole.map(({ id }) => id).filter(id => lines.has(id) && isTurned(id, equation));
    }),
  );
}
