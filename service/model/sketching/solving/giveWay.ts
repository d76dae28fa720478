// Moves curves until constraints hold, and decides which of them give way.
import { distance, minus, type Vec2 } from '../../geometry/flat.ts';
import { lengthOf, type Shape } from '../../sketchShapes/shapes.ts';
import { type Constraint, firstOf, type SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import { type Ease, easeIn, type IsPulled } from './ease.ts';
import { bentAgain, foldsSince, turnedBack, turnedCorners } from './folds.ts';
import { type Equation, solve } from './solver.ts';
import { Unknowns } from './Unknowns.ts';

/**
 * What a curve keeps while constraints are met: everything, the point where it was begun, or its form while it moves. What
 * stands still moves only if others would have to go a long way round it.
 */
export type Kept = 'all' | 'still' | 'begin' | 'form' | 'nothing';
export type Way = (curve: SketchCurve) => Kept;

/** Tried one after the other until all constraints can be met. */
export type Ways = (group: readonly SketchCurve[]) => readonly Way[];

const free: Way = () => 'nothing';
export const freely: Ways = () => [free];

/** How long a line is, or how large the radius of what is round. An arc can be shorter than that. */
function extentOf(shape: Shape): number {
  const [first, second] = shape.points;
  return Math.min(
    'size' in shape ? shape.size : Infinity,
    shape.kind !== 'point' && first && second ? distance(first, second) : Infinity,
    shape.kind === 'arc' ? lengthOf(shape) : Infinity,
  );
}

export const isSound = (shape: Shape): boolean => extentOf(shape) > 1e-6;

/** Where a curve shrinks to nothing, all that is asked of it may hold. */
const hasVanished = (before: Shape, now: Shape): boolean =>
  !isSound(now) || extentOf(now) < 1e-4 * extentOf(before);

/** How far a curve is from where it was among others. */
export function wayOf(curves: readonly SketchCurve[], curve: SketchCurve): number {
  const before = curves.find(({ id }) => id === curve.id) ?? curve;
  const sizeOf = (shape: Shape) => ('size' in shape ? shape.size : 0);
  const ways = curve.points.map((point, i) => distance(point, before.points[i] ?? point));
  return Math.max(...ways, Math.abs(sizeOf(curve) - sizeOf(before)));
}

export const farthest = (before: readonly SketchCurve[], now: readonly SketchCurve[]): number =>
  Math.max(...now.map(curve => wayOf(before, curve)));

/** Lines that have to move for a constraint, and come nearer to it by turning than by becoming longer or shorter. */
function turnedBy(constraints: readonly Constraint[], curves: readonly SketchCurve[]): Set<number> {
  const lines = new Set(curves.filter(({ kind }) => kind === 'line').map(({ id }) => id));
  const unknowns = new Unknowns(curves, lines);
  const isTurned = (id: number, { errors }: Equation) => {
    const here = errors(unknowns.numbers);
    const [longer = 0, turned = 0] = unknowns
      .reads(id)
      .slice(2)
      .map(at => {
        const beside = errors(unknowns.numbers.map((value, i) => value + (i === at ? 1e-3 : 0)));
        return Math.hypot(...beside.map((error, i) => error - (here[i] ?? 0)));
      });
    return turned > 1.5 * longer;
  };
  return new Set(
    constraints.flatMap(one => {
      const equation = unknowns.equation(one, constraints);
      if (equation.errors(unknowns.numbers).every(error => Math.abs(error) < 1e-6)) return [];
      return one.on.map(({ id }) => id).filter(id => lines.has(id) && isTurned(id, equation));
    }),
  );
}

const none: ReadonlySet<number> = new Set();

/** Moves curves after one that a finger pulls. */
export const dragged = (
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  isPulled: IsPulled,
): readonly SketchCurve[] | undefined =>
  mover(curves, constraints, undefined, easeIn(constraints, none, isPulled))(free);

type Mover = (way: Way) => readonly SketchCurve[] | undefined;

/** A line that would turn back without having to moves as a whole instead, if the others can follow. */
const unfolding =
  (curves: readonly SketchCurve[], turned: ReadonlySet<number>, movedBy: Mover): Mover =>
  way => {
    const result = movedBy(way);
    const folded = result ? turnedBack(curves, result, turned) : none;
    if (folded.size === 0) return result;
    return movedBy(curve => (folded.has(curve.id) ? 'form' : way(curve))) ?? result;
  };

/** Who goes this many times as far as necessary goes a long way round. */
const DETOUR = 3;

/**
 * Moves curves until constraints hold. Undefined when those contradict each other. Each way is tried with lines that keep
 * their length while they turn, and then with others. Where all lead a long way round or fold the shape, everything gives way
 * alike.
 */
export function moved(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  ways = freely,
): readonly SketchCurve[] | undefined {
  const turned = turnedBy(constraints, curves);
  const moverWith = (lines: ReadonlySet<number>, easeOf: Ease) =>
    unfolding(curves, turned, mover(curves, constraints, lines, easeOf));
  const foldsIn = foldsSince(curves, constraints, turned);
  const isSqueezed = (curve: SketchCurve, i: number) =>
    curve.kind !== 'line' && extentOf(curve) < 0.499 * extentOf(curves[i] ?? curve);
  const lossOf = (result: readonly SketchCurve[]) => ({
    way: farthest(curves, result),
    squeezed: result.filter(isSqueezed).length,
    folds: foldsIn(result),
  });
  const byPoints = withCorners(curves, moverWith(none, () => 1)(free), constraints);
  const isFolded = byPoints !== undefined && foldsIn(byPoints) > 0;
  const keeping = isFolded ? [keepingForm(curves, constraints)] : [];
  const nearest =
    keeping.map(movedBy => movedBy(free)).find(result => result && foldsIn(result) === 0) ?? byPoints;
  const least = nearest && lossOf(nearest);
  const isStraight = (result: readonly SketchCurve[]) => {
    const { way, squeezed, folds } = lossOf(result);
    return !least || (way <= DETOUR * least.way && squeezed <= least.squeezed && folds <= least.folds);
  };
  const movers = (turned.size > 0 ? [turned, none] : [none]).map(
    lines => () => moverWith(lines, easeIn(constraints, lines)),
  );
  for (const moverOf of [...movers, ...keeping.map(movedBy => () => movedBy)]) {
    const movedBy = moverOf();
    for (const way of ways(curves)) {
      const result = movedBy(way);
      const isFirm = curves.some(curve => way(curve) === 'all');
      if (result && (isFirm || isStraight(result))) return result;
    }
  }
  return nearest ?? fromElsewhere(curves, constraints);
}

/**
 * Lines keep their directions, and the long ones become shorter before the short ones do. What hardly changes so stays as it is.
 */
function keepingForm(curves: readonly SketchCurve[], constraints: readonly Constraint[]): Mover {
  const lines = new Set(curves.flatMap(({ id, kind }) => (kind === 'line' ? id : [])));
  const longest = Math.max(...curves.map(extentOf).filter(Number.isFinite));
  const easeOf: Ease = (curve, i) => {
    if (curve.kind !== 'line' || i < 2) return 1;
    return i === 2 ? 1e-2 * (extentOf(curve) / longest) ** 2 : 1e-4;
  };
  const movedBy = mover(curves, constraints, lines, easeOf);
  const headingOf = ({ points: [from, to] }: Shape): Vec2 => (from && to ? minus(to, from) : [0, 0]);
  return way => {
    const result = movedBy(way);
    if (!result) return undefined;
    const changes = result.map((curve, i) => distance(headingOf(curve), headingOf(curves[i] ?? curve)));
    const most = Math.max(...changes);
    const steady = new Set(curves.filter(({ id }, i) => lines.has(id) && (changes[i] ?? 0) < most / 4));
    return movedBy(curve => (way(curve) === 'nothing' && steady.has(curve) ? 'form' : way(curve))) ?? result;
  };
}

/** Where a corner goes flat, the solver may as well bend it the other way. It starts once more from how it was bent before. */
function withCorners(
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

/**
 * The solver goes downhill, and may end in a hollow. Small arcs would shrink to a point there, unless large ones give way before
 * them. A line that was squeezed until it pointed back a little has to point ahead again. And lines that would shrink while their ends
 * go ahead may turn about their middles.
 */
function fromElsewhere(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
): readonly SketchCurve[] | undefined {
  const unknowns = new Unknowns(curves);
  const isUnmet = (one: Constraint) =>
    unknowns
      .equation(one, constraints)
      .errors(unknowns.numbers)
      .some(error => Math.abs(error) > 1e-6);
  const concerned = new Set(constraints.filter(isUnmet).flatMap(({ on }) => on.map(({ id }) => id)));
  const turned = curves.flatMap(line => {
    if (line.kind !== 'line' || !concerned.has(line.id)) return [];
    const [from, to] = line.points;
    return [curves.map(curve => (curve === line ? { ...line, points: [to, from] as const } : curve))];
  });
  const largest = Math.max(...curves.map(extentOf).filter(Number.isFinite));
  const easeOf: Ease = (curve, i) => (curve.kind === 'arc' && i === 2 ? (extentOf(curve) / largest) ** 2 : 1);
  const lines = new Set(curves.flatMap(({ id, kind }) => (kind === 'line' ? id : [])));
  const starts = [[curves], ...turned.map(start => [start] as const), [curves, lines]] as const;
  for (const [start, around] of starts) {
    const result = mover(start, constraints, around, easeOf)(free);
    if (result && turnedBack(curves, result, none).size === 0) return result;
  }
  return undefined;
}

/** Moves curves in one way or another until constraints hold. Under a finger all lines go by their ends. */
function mover(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  turned: ReadonlySet<number> | undefined,
  easeOf: Ease,
): Mover {
  const unknowns = new Unknowns(curves, turned);
  const equations = unknowns.equations(constraints);
  const touching = constraints.flatMap(({ type, on }) =>
    type === Kind.TANGENT ? on.map(({ id }) => id) : [],
  );
  const smooth = curves.filter(({ id }) => touching.includes(id));
  const isBetween = ({ id }: SketchCurve) => touching.indexOf(id) < touching.lastIndexOf(id);

  return way => {
    const kept = curves.map(way);
    const wishes = curves.flatMap((curve, k) => {
      if (kept[k] === 'begin') return [unknowns.standing(firstOf(curve))];
      return kept[k] === 'form' ? [unknowns.form(curve)] : [];
    });
    const weights = curves.flatMap((curve, k) => {
      const stays = kept[k] === 'all' || kept[k] === 'still';
      return unknowns.reads(curve.id).map((_, i) => (stays ? 0 : easeOf(curve, i)));
    });
    const numbers = solve(unknowns.numbers, [...equations, ...wishes], Float64Array.from(weights));
    if (!numbers || smooth.some(curve => unknowns.isTurnedOver(curve, numbers, isBetween(curve))))
      return undefined;
    const result = unknowns.curvesAt(numbers);
    return result.some((curve, i) => hasVanished(curves[i] ?? curve, curve)) ? undefined : result;
  };
}
