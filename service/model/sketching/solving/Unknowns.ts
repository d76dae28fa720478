// The numbers of all curves in a row, and what constraints demand as equations between them.
import { distance, FULL, minus } from '../../geometry/flat.ts';
import { carried, type Line, line, type Shape, type Spot } from '../../sketchShapes/shapes.ts';
import { isEnd, pointOf, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, Place, SketchCurve } from '../../state/sketch.ts';
import { differences, errorsOf, isDimension, Kind, leadsBack, signed } from './constraints.ts';
import { numbersOf, withNumbers } from './numbers.ts';
import type { Equation } from './solver.ts';

const axes: Readonly<Record<number, Line>> = {
  [Kind.HORIZONTAL]: line([0, 0], [1, 0]),
  [Kind.VERTICAL]: line([0, 0], [0, 1]),
};

/** What only the sketch knows of a curve isn't copied at every step. */
const bare = ({ kind, points, ...curve }: SketchCurve): Shape =>
  ({
    kind,
    points,
    ...('size' in curve && { size: curve.size }),
    ...('span' in curve && { span: curve.span }),
    ...('closed' in curve && { closed: curve.closed }),
  }) as Shape;

export class Unknowns {
  readonly numbers: Float64Array;
  private readonly curves: readonly SketchCurve[];
  private readonly before: readonly SketchCurve[];
  /** Lines that go around their middles. All others go by their ends. */
  private readonly levers: ReadonlyMap<number, number>;
  private readonly places = new Map<number, { shape: Shape; from: number; reads: number[] }>();

  /** `before` tells on which side of others curves are to stay. */
  constructor(curves: readonly SketchCurve[], turned?: ReadonlySet<number>, before = curves) {
    this.curves = curves;
    this.before = before;
    this.levers = turned ? leversOf(curves, turned) : new Map();
    const numbers: number[] = [];
    for (const curve of curves) {
      const own = numbersOf(curve, this.levers.get(curve.id));
      const from = numbers.length;
      this.places.set(curve.id, { shape: bare(curve), from, reads: own.map((_, i) => from + i) });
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
    return withNumbers(place.shape, numbers, place.from, this.levers.get(id));
  }

  private shapeBefore(id: number): Shape {
    const known = this.before === this.curves ? undefined : this.before.find(curve => curve.id === id);
    return known ?? this.shape(id, this.numbers);
  }

  equations(constraints: readonly Constraint[]): Equation[] {
    return constraints.map(constraint => this.equation(constraint, constraints));
  }

  equation(given: Constraint, all: readonly Constraint[]): Equation {
    const constraint = this.onItsSide(this.byAngle(atJoint(given, all)));
    const ids = new Set(constraint.on.filter(({ outside }) => !outside).map(({ id }) => id));
    return {
      reads: [...ids].flatMap(id => this.reads(id)),
      errors: numbers =>
        errorsOf(
          constraint,
          this.spots(constraint, id => this.shape(id, numbers)),
        ),
    };
  }

  private spots({ on }: Constraint, shapeOf: (id: number) => Shape): Spot[] {
    return on.map(({ id, snap, knot, outside }) => ({ shape: outside ?? shapeOf(id), snap, knot }));
  }

  /** However far things have to move, they stay on their side of what they are measured from, and joints never turn back. */
  private onItsSide(constraint: Constraint): Constraint {
    const { type, on, value = 0, along } = constraint;
    const isJoint = type === Kind.TANGENT && on.every(isEnd);
    if (!isJoint && !isDimension(constraint)) return constraint;
    const spots = this.spots(constraint, id => this.shapeBefore(id));
    if (isJoint) return { ...constraint, value: Number(leadsBack(spots)) };
    return signed(type, spots, along) < 0 ? { ...constraint, value: -value } : constraint;
  }

  /** The ends of a steep line come hardly nearer to one level while it turns. Its angle tells how far it has to go. */
  private byAngle(constraint: Constraint): Constraint {
    const [line, other] = constraint.on;
    const axis = axes[constraint.type];
    if (!axis || !line || other || !this.levers.has(line.id)) return constraint;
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

  /**
   * The ends of an arc have slid past each other, and it is the rest of its circle now. Between two others it has also turned
   * over when one of them has shrunk to nothing and grown the other way: that adds or takes half a circle.
   */
  isTurnedOver({ id, kind, points }: SketchCurve, numbers: Float64Array, isBetween: boolean): boolean {
    if (kind !== 'arc') return false;
    const circle = FULL * distance(points[0], points[1]);
    const [, , , from = 0, to = 0] = this.reads(id);
    const lengthIn = (all: Float64Array) => (all[to] ?? 0) - (all[from] ?? 0);
    const length = lengthIn(numbers);
    if (length <= 0 || length > circle) return true;
    return isBetween && Math.abs(length - lengthIn(this.numbers)) > 0.4999 * circle;
  }

  /** Curves that stay where they are stay the same objects. */
  curvesAt(numbers: Float64Array): SketchCurve[] {
    return this.curves.map(curve => {
      const moved = this.reads(curve.id).some(
        i => Math.abs((numbers[i] ?? 0) - (this.numbers[i] ?? 0)) > 1e-9,
      );
      if (!moved) return curve;
      return withNumbers(curve, numbers, this.places.get(curve.id)?.from, this.levers.get(curve.id));
    });
  }
}

/** What doesn't hold as the curves are now. */
export function unmetIn(curves: readonly SketchCurve[], constraints: readonly Constraint[]): Constraint[] {
  const unknowns = new Unknowns(curves);
  return constraints.filter(one =>
    unknowns
      .equation(one, constraints)
      .errors(unknowns.numbers)
      .some(error => Math.abs(error) > 1e-6),
  );
}

/**
 * How far from their middles lines are turned. What is left of a side between two large fillets turns as hard as a long line,
 * unless that is asked of it: by its ends it would turn before all else, and fling away what lies farther on along it.
 */
function leversOf(curves: readonly SketchCurve[], turned: ReadonlySet<number>): Map<number, number> {
  const points = curves.flatMap(({ points }) => points);
  const extent = points.reduce((most, point) => Math.max(most, distance(points[0] ?? point, point)), 0);
  return new Map(
    curves.flatMap(curve => {
      if (curve.kind !== 'line') return [];
      const length = distance(...curve.points);
      if (turned.has(curve.id)) return [[curve.id, length / 2]];
      return length < extent / 1000 ? [[curve.id, extent / 2]] : [];
    }),
  );
}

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
