// Brings the curves of a sketch to where its constraints want them, and tells what can't be met.
import { distance, FULL, minus } from '../sketches/flat.ts';
import { carried, type Line, line, type Shape, type Spot } from '../sketches/shapes.ts';
import {
  type Constraint,
  firstOf,
  isAround,
  type Place,
  type SketchCurve,
  type SketchData,
  Verdict,
} from '../sketches/sketch.ts';
import { pointOf, Snap } from '../sketches/spots.ts';
import { differences, errorsOf, isDimension, Kind, leadsBack, measure, signed } from './constraints.ts';
import { type Group, groupsOf, isSettled, remember, updated } from './groups.ts';
import { numbersOf, withNumbers } from './numbers.ts';
import { type Equation, Freedom, solve } from './solver.ts';

const axes: Readonly<Record<number, Line>> = {
  [Kind.HORIZONTAL]: line([0, 0], [1, 0]),
  [Kind.VERTICAL]: line([0, 0], [0, 1]),
};

/** The numbers of all curves in a row, and the constraints as equations between them. */
class Unknowns {
  readonly numbers: Float64Array;
  private readonly curves: readonly SketchCurve[];
  private readonly turned: ReadonlySet<number>;
  private readonly places = new Map<number, { curve: SketchCurve; from: number; reads: number[] }>();

  constructor(curves: readonly SketchCurve[], turned: ReadonlySet<number> = new Set()) {
    this.curves = curves;
    this.turned = turned;
    const numbers: number[] = [];
    for (const curve of curves) {
      const own = numbersOf(curve, turned.has(curve.id));
      const from = numbers.length;
      this.places.set(curve.id, { curve, from, reads: own.map((_, i) => from + i) });
      numbers.push(...own);
    }
    this.numbers = Float64Array.from(numbers);
  }

  reads(id: number): readonly number[] {
    return this.places.get(id)?.reads ?? [];
  }

  shape(id: number, numbers: Float64Array): Shape {
    const place = this.places.get(id);
    if (!place) throw new Error(`The sketch has no curve ${id}`);
    return withNumbers<Shape>(place.curve, numbers, place.from, this.turned.has(id));
  }

  equations(constraints: readonly Constraint[]): Equation[] {
    return constraints.map(constraint => this.equation(constraint, constraints));
  }

  equation(given: Constraint, all: readonly Constraint[]): Equation {
    const constraint = this.onItsSide(this.byAngle(atJoint(given, all)));
    const ids = new Set(constraint.on.filter(({ outside }) => !outside).map(({ id }) => id));
    return {
      reads: [...ids].flatMap(id => this.reads(id)),
      errors: numbers => errorsOf(constraint, this.spots(constraint, numbers)),
    };
  }

  private spots({ on }: Constraint, numbers: Float64Array): Spot[] {
    return on.map(({ id, snap, knot, outside }) => ({
      shape: outside ?? this.shape(id, numbers),
      snap,
      knot,
    }));
  }

  /** However far things have to move, they stay on their side of what they are measured from, and joints never turn back. */
  private onItsSide(constraint: Constraint): Constraint {
    const { type, on, value = 0, along } = constraint;
    const isJoint = type === Kind.TANGENT && on.every(isEnd);
    if (!isJoint && !isDimension(constraint)) return constraint;
    const spots = this.spots(constraint, this.numbers);
    if (isJoint) return { ...constraint, value: Number(leadsBack(spots)) };
    return signed(type, spots, along) < 0 ? { ...constraint, value: -value } : constraint;
  }

  /** The ends of a steep line come hardly nearer to one level while it turns. Its angle tells how far it has to go. */
  private byAngle(constraint: Constraint): Constraint {
    const [line, other] = constraint.on;
    const axis = axes[constraint.type];
    if (!axis || !line || other || !this.turned.has(line.id)) return constraint;
    return { ...constraint, type: Kind.PARALLEL, on: [line, { id: 0, snap: Snap.ALL, outside: axis }] };
  }

  quantity(id: number, of: (shape: Shape) => readonly number[]): Equation {
    return { reads: this.reads(id), errors: numbers => of(this.shape(id, numbers)) };
  }

  /** A point of a curve that stays where it is. */
  standing({ id, snap }: Place): Equation {
    const [x, y] = pointOf({ shape: this.shape(id, this.numbers), snap });
    return this.quantity(id, shape => {
      const now = pointOf({ shape, snap });
      return [now[0] - x, now[1] - y];
    });
  }

  /** A curve that only moves as a whole, without turning. */
  form(curve: SketchCurve): Equation {
    const fromItsFirstPoint = (shape: Shape) => carried(shape, at => minus(at, shape.points[0] ?? at));
    const before = fromItsFirstPoint(curve);
    return this.quantity(curve.id, shape => differences(fromItsFirstPoint(shape), before));
  }

  /** The ends of an arc have slid past each other, and it is the rest of its circle now. */
  isTurnedOver({ id, kind, points }: SketchCurve, numbers: Float64Array): boolean {
    const [, , , from = 0, to = 0] = this.reads(id).map(i => numbers[i] ?? 0);
    return kind === 'arc' && (to <= from || to - from > FULL * distance(points[0], points[1]));
  }

  /** Curves that stay where they are stay the same objects. */
  curvesAt(numbers: Float64Array): SketchCurve[] {
    return this.curves.map(curve => {
      const moved = this.reads(curve.id).some(
        i => Math.abs((numbers[i] ?? 0) - (this.numbers[i] ?? 0)) > 1e-9,
      );
      if (!moved) return curve;
      return withNumbers(curve, numbers, this.places.get(curve.id)?.from, this.turned.has(curve.id));
    });
  }
}

const isEnd = ({ snap }: Place) => snap === Snap.START || snap === Snap.END;

/** Where two curves are joined at an end, a tangency is about that end. */
function atJoint(constraint: Constraint, all: readonly Constraint[]): Constraint {
  const [a, b] = constraint.on;
  if (constraint.type !== Kind.TANGENT || !a || !b) return constraint;
  for (const { type, on } of all) {
    if (type !== Kind.COINCIDENCE && type !== Kind.POINT_ON_CURVE) continue;
    const [first, second] = [a, b].map(({ id }) => on.find(place => place.id === id));
    if (first && second && (isEnd(first) || isEnd(second)))
      return {
        ...constraint,
        on: [a, b].map((place, i) => ({ ...place, snap: snapAt([first, second][i]) })),
      };
  }
  return constraint;
}

const snapAt = (place: Place | undefined) => (place && isEnd(place) ? place.snap : Snap.ALL);

/** What a curve keeps while constraints are met: everything, the point where it was begun, or its form while it moves. */
export type Kept = 'all' | 'begin' | 'form' | 'nothing';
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
  for (const way of ways(curves)) {
    const kept = curves.map(way);
    const wishes = curves.flatMap((curve, k) => {
      if (kept[k] === 'begin') return [unknowns.standing(firstOf(curve))];
      return kept[k] === 'form' ? [unknowns.form(curve)] : [];
    });
    const weights = curves.flatMap((curve, k) =>
      unknowns.reads(curve.id).map((_, i) => (kept[k] === 'all' ? 0 : easeOf(curve, i))),
    );
    const numbers = solve(unknowns.numbers, [...equations, ...wishes], Float64Array.from(weights));
    const result = numbers && unknowns.curvesAt(numbers);
    const isTurnedOver = (curve: SketchCurve) =>
      numbers && smooth.has(curve.id) && unknowns.isTurnedOver(curve, numbers);
    if (result?.every(isSound) && !curves.some(isTurnedOver)) return result;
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
function wayOf({ curves }: SketchData, curve: SketchCurve): number {
  const before = curves.find(({ id }) => id === curve.id) ?? curve;
  const sizeOf = (shape: Shape) => ('size' in shape ? shape.size : 0);
  const ways = curve.points.map((point, i) => distance(point, before.points[i] ?? point));
  return Math.max(...ways, Math.abs(sizeOf(curve) - sizeOf(before)));
}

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
