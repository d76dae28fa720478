// Moves curves until constraints hold, and decides which of them give way.
import { distance } from '../../geometry/flat.ts';
import type { Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import { type Constraint, firstOf, type SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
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

export const isSound = (shape: Shape): boolean => {
  const [first, second] = shape.points;
  if ('size' in shape && !(shape.size > 1e-6)) return false;
  return shape.kind === 'point' || !first || !second || distance(first, second) > 1e-6;
};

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

/**
 * Arcs and circles keep their radius, polygons their centre, splines their form beside their offsets, and what is mirrored
 * its axis, unless something else demands it. An arc between two others changes its radius rather than move them with its
 * centre, but not under a finger.
 */
function stiffIn(constraints: readonly Constraint[], isDragged: boolean) {
  const leading = (kind: number) =>
    new Set(constraints.flatMap(({ type, on }) => (type === kind ? on[0]?.id : [])));
  const [centers, sources, axes] = [leading(Kind.REGULAR), leading(Kind.OFFSET), leading(Kind.SYMMETRY)];
  const joined = constraints.flatMap(({ type, on }) => (type === Kind.COINCIDENCE ? on : []));
  const isBetween = (id: number) =>
    [Snap.START, Snap.END].every(end => joined.some(place => place.id === id && place.snap === end));
  return ({ id, kind }: SketchCurve, i: number): boolean => {
    if (kind === 'arc') return i === 2 && (isDragged || !isBetween(id));
    if (kind === 'circle' && !centers.has(id)) return i === 2;
    if (kind === 'line') return axes.has(id);
    return kind === 'spline' || kind === 'control' ? sources.has(id) : centers.has(id) && i < 2;
  };
}

type IsPulled = (curve: SketchCurve, i: number) => boolean;

/** How easily each number of a curve changes. What a finger pulls stays where it is, if the others can follow. */
function easeIn(constraints: readonly Constraint[], turned: ReadonlySet<number>, isPulled?: IsPulled) {
  const isStiff = stiffIn(constraints, isPulled !== undefined);
  return (curve: SketchCurve, i: number): number => {
    const isHeld = turned.has(curve.id) ? i === 2 : isPulled?.(curve, i);
    return isHeld ? 1e-8 : isStiff(curve, i) ? 1e-4 : 1;
  };
}

const none: ReadonlySet<number> = new Set();

/** Moves curves after one that a finger pulls. */
export const dragged = (
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  isPulled: IsPulled,
): readonly SketchCurve[] | undefined =>
  mover(curves, constraints, undefined, easeIn(constraints, none, isPulled))(free);

/** Who goes this many times as far as necessary goes a long way round. */
const DETOUR = 3;

/**
 * Moves curves until constraints hold. Undefined when those contradict each other. Each way is tried with lines that keep
 * their length while they turn, and then with others. Where all lead a long way round, everything gives way alike.
 */
export function moved(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  ways = freely,
): readonly SketchCurve[] | undefined {
  const nearest = mover(curves, constraints, none, () => 1)(free);
  const most = nearest ? DETOUR * farthest(curves, nearest) : Infinity;
  const turned = turnedBy(constraints, curves);
  for (const lines of turned.size > 0 ? [turned, none] : [none]) {
    const movedBy = mover(curves, constraints, lines, easeIn(constraints, lines));
    for (const way of ways(curves)) {
      const result = movedBy(way);
      const isFirm = curves.some(curve => way(curve) === 'all');
      if (result && (isFirm || farthest(curves, result) <= most)) return result;
    }
  }
  return nearest;
}

/** Moves curves in one way or another until constraints hold. Under a finger all lines go by their ends. */
function mover(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  turned: ReadonlySet<number> | undefined,
  easeOf: (curve: SketchCurve, i: number) => number,
): (way: Way) => readonly SketchCurve[] | undefined {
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
    return result.every(isSound) ? result : undefined;
  };
}
