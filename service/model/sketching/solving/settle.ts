// Brings the curves of a sketch to where its constraints want them, and tells what can't be met.
import { distance } from '../../geometry/flat.ts';
import type { Shape, Spot } from '../../sketchShapes/shapes.ts';
import { pointOf, Snap } from '../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  isAround,
  type SketchCurve,
  type SketchData,
  Verdict,
} from '../../state/sketch.ts';
import { isDimension, Kind, measure } from './constraints.ts';
import { type Group, groupsOf, isSettled, remember, updated } from './groups.ts';
import { numbersOf } from './numbers.ts';
import { type Equation, Freedom, solve } from './solver.ts';
import { Unknowns } from './Unknowns.ts';

/**
 * What a curve keeps while constraints are met: everything, the point where it was begun, or its form while it moves. What
 * stands still moves only if others would have to go a long way round it.
 */
export type Kept = 'all' | 'still' | 'begin' | 'form' | 'nothing';
export type Way = (curve: SketchCurve) => Kept;

/** Tried one after the other until all constraints can be met. */
export type Ways = (group: readonly SketchCurve[]) => readonly Way[];

const freely: Ways = () => [() => 'nothing'];

export const isSound = (shape: Shape): boolean => {
  const [first, second] = shape.points;
  if ('size' in shape && !(shape.size > 1e-6)) return false;
  return shape.kind === 'point' || !first || !second || distance(first, second) > 1e-6;
};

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

/**
 * Arcs and circles keep their radius, polygons their centre, splines their form beside their offsets, and what is mirrored
 * its axis, unless something else demands it.
 */
function stiffIn(constraints: readonly Constraint[]): (curve: SketchCurve, i: number) => boolean {
  const leading = (kind: number) =>
    new Set(constraints.flatMap(({ type, on }) => (type === kind ? on[0]?.id : [])));
  const [centers, sources, axes] = [leading(Kind.REGULAR), leading(Kind.OFFSET), leading(Kind.SYMMETRY)];
  return ({ id, kind }, i) => {
    if (kind === 'arc' || (kind === 'circle' && !centers.has(id))) return i === 2;
    if (kind === 'line') return axes.has(id);
    return kind === 'spline' || kind === 'control' ? sources.has(id) : centers.has(id) && i < 2;
  };
}

/** Others go a long way round if it is this many times as far as they would go if nothing else bound them. */
const DETOUR = 3;

type IsPulled = (curve: SketchCurve, i: number) => boolean;

/** Undefined when the constraints contradict each other. What a finger pulls stays where it is, if the others can follow. */
function moved(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  ways = freely,
  isPulled?: IsPulled,
): readonly SketchCurve[] | undefined {
  const turned = isPulled ? new Set<number>() : turnedBy(constraints, curves);
  const unknowns = new Unknowns(curves, turned);
  const equations = unknowns.equations(constraints);
  const isStiff = stiffIn(constraints);
  const smooth = new Set(
    constraints.flatMap(({ type, on }) => (type === Kind.TANGENT ? on : [])).map(({ id }) => id),
  );
  const easeOf = (curve: SketchCurve, i: number) => {
    const isHeld = turned.has(curve.id) ? i === 2 : isPulled?.(curve, i);
    return isHeld ? 1e-8 : isStiff(curve, i) ? 1e-4 : 1;
  };
  const movedBy = (way: Way, demands = equations) => {
    const kept = curves.map(way);
    const wishes = curves.flatMap((curve, k) => {
      if (kept[k] === 'begin') return [unknowns.standing(firstOf(curve))];
      return kept[k] === 'form' ? [unknowns.form(curve)] : [];
    });
    const weights = curves.flatMap((curve, k) => {
      const stays = kept[k] === 'all' || kept[k] === 'still';
      return unknowns.reads(curve.id).map((_, i) => (stays ? 0 : easeOf(curve, i)));
    });
    const numbers = solve(unknowns.numbers, [...demands, ...wishes], Float64Array.from(weights));
    const result = numbers && unknowns.curvesAt(numbers);
    const isTurnedOver = (curve: SketchCurve) =>
      numbers && smooth.has(curve.id) && unknowns.isTurnedOver(curve, numbers);
    return result?.every(isSound) && !curves.some(isTurnedOver) ? result : undefined;
  };
  const isUnmet = ({ errors }: Equation) => errors(unknowns.numbers).some(one => Math.abs(one) > 1e-6);
  for (const way of ways(curves)) {
    const result = movedBy(way);
    if (!result) continue;
    const isStill = (curve: SketchCurve) => way(curve) === 'still';
    const alone = curves.some(isStill) && movedBy(way, equations.filter(isUnmet));
    if (!alone || farthest(curves, result) <= DETOUR * farthest(curves, alone)) return result;
    const kept = ({ id }: SketchCurve) => (turned.has(id) ? 'nothing' : 'form');
    const nearer = movedBy(curve => (isStill(curve) ? kept(curve) : way(curve)));
    return nearer && farthest(curves, nearer) < farthest(curves, result) ? nearer : result;
  }
  return undefined;
}

/**
 * Moves the other curves after one was pulled, as far as they are bound to it. They hold it back where they can't
 * follow.
 */
export function pulled(sketch: SketchData, curve: SketchCurve): SketchData {
  const before = numbersOf(sketch.curves.find(({ id }) => id === curve.id) ?? curve);
  const now = numbersOf(curve);
  const isPulled = (i: number) => Math.abs((now[i] ?? 0) - (before[i] ?? 0)) > 1e-9;
  const group = groupsOf(sketch).find(({ curves }) => curves.some(({ id }) => id === curve.id));
  if (!group) return sketch;
  const curves = moved(
    group.curves.map(other => (other.id === curve.id ? curve : other)),
    group.constraints.filter(({ status }) => !status),
    freely,
    ({ id }, i) => id === curve.id && isPulled(i),
  );
  if (!curves) return sketch;
  // What can't move still gives way a little, which nobody sees.
  const least = 1e-6 * wayOf(sketch, curve);
  const hasMoved = curves.some(other => wayOf(sketch, other) > least);
  return updated(sketch, [{ curves: hasMoved ? curves : group.curves, constraints: [] }]);
}

/** How far a curve is from where it is in the sketch. */
function wayOf({ curves }: Pick<SketchData, 'curves'>, curve: SketchCurve): number {
  const before = curves.find(({ id }) => id === curve.id) ?? curve;
  const sizeOf = (shape: Shape) => ('size' in shape ? shape.size : 0);
  const ways = curve.points.map((point, i) => distance(point, before.points[i] ?? point));
  return Math.max(...ways, Math.abs(sizeOf(curve) - sizeOf(before)));
}

const farthest = (before: readonly SketchCurve[], now: readonly SketchCurve[]): number =>
  Math.max(...now.map(curve => wayOf({ curves: before }, curve)));

const measured = (curves: readonly SketchCurve[], constraint: Constraint): Constraint =>
  isDimension(constraint)
    ? { ...constraint, value: measure(constraint.type, spotsOf(curves, constraint), constraint.along) }
    : constraint;

export const spotsOf = (curves: readonly SketchCurve[], { on }: Pick<Constraint, 'on'>): Spot[] =>
  on.flatMap(({ id, snap, knot, outside }) => {
    const shape = outside ?? curves.find(curve => curve.id === id);
    return shape ? [{ shape, snap, knot }] : [];
  });

/**
 * The sketch with new constraints. Those that can't be met beside the others are marked and left out, until something
 * else gives way.
 */
export function settled(sketch: SketchData, added: readonly Constraint[] = [], ways = freely): SketchData {
  const grown = { ...sketch, constraints: [...sketch.constraints, ...added] };
  const fresh = new Set(added);
  const groups = groupsOf(grown)
    .filter(group => !isSettled(group) || group.constraints.some(one => fresh.has(one)))
    .map(group => settledGroup(group, fresh, ways));
  const next = updated(grown, groups);
  remember(next);
  return next;
}

function settledGroup(group: Group, added: ReadonlySet<Constraint>, ways: Ways): Group {
  const isSound = (one: Constraint) => !one.status && !added.has(one);
  const sound = group.constraints.filter(isSound);
  const doubtful = group.constraints
    .filter(one => !isSound(one))
    .map(one => (added.has(one) ? one : measured(group.curves, one)))
    .map(({ status: _, ...constraint }) => constraint);
  const all = moved(group.curves, [...sound, ...doubtful], ways);
  if (all) return judged({ curves: all, constraints: [...sound, ...doubtful] });

  let { curves } = group;
  const refused: Constraint[] = [];
  for (const constraint of doubtful) {
    const next = moved(curves, [...sound, constraint], ways);
    if (next) {
      curves = next;
      sound.push(constraint);
    } else refused.push(constraint);
  }
  return judged({ curves, constraints: sound }, refused);
}

/** Tells of each curve whether it can still move, and of each dimension whether it decides anything. */
function judged({ curves, constraints }: Group, refused: readonly Constraint[] = []): Group {
  const unknowns = new Unknowns(curves);
  const freedom = new Freedom(unknowns.numbers);
  // What is drawn counts before what is measured.
  const inOrder = [...constraints.filter(one => !isDimension(one)), ...constraints.filter(isDimension)];
  const idle = new Set(
    inOrder.filter(one => !freedom.take(unknowns.equation(one, constraints)) && isDimension(one)),
  );
  // What the others leave open and still can't be met is impossible in itself.
  const isDecided = (one: Constraint) => !isAround(one) && freedom.holds(unknowns.equation(one, constraints));
  const all = [
    ...constraints.map(one => (idle.has(one) ? { ...one, status: Verdict.OVER } : one)),
    ...refused.map(one => ({
      ...measured(curves, one),
      status: isDecided(one) ? Verdict.OVER : Verdict.FAILED,
    })),
  ];
  const marks = new Map(
    all.flatMap(({ on, status }) => (status ? on.map(({ id }) => [id, status] as const) : [])),
  );
  const stateOf = (id: number, of: (shape: Shape) => readonly number[]) =>
    freedom.holds(unknowns.quantity(id, of)) ? Verdict.FIXED : Verdict.FREE;
  const withStates = (curve: SketchCurve): SketchCurve => {
    const own = marks.get(curve.id) ?? stateOf(curve.id, numbersOf);
    const points = snapsOf(curve).map(snap => stateOf(curve.id, shape => pointOf({ shape, ...snap })));
    const states = [own, ...points];
    return states.join() === curve.states?.join() ? curve : { ...curve, states };
  };
  return { constraints: all, curves: curves.map(withStates) };
}

/** The points whose states a client shows, in its order. */
function snapsOf({ kind, points }: Shape): Omit<Spot, 'shape'>[] {
  if (kind === 'spline') return points.map((_, knot) => ({ snap: Snap.KNOT, knot }));
  const quarters = kind === 'ellipse' ? [0, 1, 2, 3].map(i => Snap.QUARTER + i) : [];
  return [Snap.START, Snap.END, Snap.CENTER, ...quarters].map(snap => ({ snap }));
}
