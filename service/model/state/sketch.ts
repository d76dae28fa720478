// What the kernel remembers of a sketch.
import type { Vec2 } from '../geometry/flat.ts';
import type { Frame } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { roundOf, type Shape, type Spot } from '../sketchShapes/shapes.ts';
import { Snap } from '../sketchShapes/spots.ts';

/** What the constraints leave of a curve's freedom, and whether they can be met. */
export const Verdict = { FIXED: 0, FREE: 1, OVER: 2, FAILED: 3 } as const;

export type SketchCurve = Shape & {
  readonly id: number;
  readonly reference?: boolean;
  /** A tool has drawn it to hold its shape together, such as the diagonals of a rectangle. Nothing is trimmed at it. */
  readonly isGuide?: boolean;
  /** What a trim has left of a circle keeps its radius, as that did. */
  readonly ofCircle?: boolean;
  /** An arc that took the place of a corner, however far that lies away. */
  readonly isFillet?: boolean;
  /** The user has deleted what held it level or upright. */
  readonly isLetGo?: boolean;
  /** The point that the user has set first. The curves of one shape share it. */
  readonly first?: Place;
  /** Of the curve itself, then of its points. */
  readonly states?: readonly number[];
};

/** A curve of the sketch or a point on it. What lies outside the sketch brings its shape along. */
export type Place = Omit<Spot, 'shape'> & { readonly id: number; readonly outside?: Shape };

/** A size, and the document variable that gives it. */
export type GivenValue = { readonly value: number; readonly variable?: Plain<'VariableData'> | undefined };

/** Dimensions and offsets have sizes. Where others have a value, it tells two solutions apart. */
export type Constraint = Partial<GivenValue> & {
  readonly id: number;
  readonly type: number;
  readonly on: readonly Place[];
  /** The direction of a distance. */
  readonly along?: number;
  /** From what a dimension measures to its text. */
  readonly text?: Vec2;
  /**
   * It ties a curve to what that was made from. Whoever deletes it frees the curves that it has tied, and their corners stay
   * joined.
   */
  readonly leads?: boolean;
  /** Clients aren't told of it. */
  readonly hidden?: boolean;
  /** Left out of the solution: it says what others have said, or can't be met. */
  readonly status?: number;
};

export type SketchData = {
  readonly frame: Frame;
  readonly curves: readonly SketchCurve[];
  readonly constraints: readonly Constraint[];
};

/** Where the user has begun to draw the shape that the curve belongs to. */
export const firstOf = ({ id, first, ...shape }: SketchCurve): Place =>
  first ?? { id, snap: roundOf(shape) ? Snap.CENTER : Snap.START };

export const isSamePlace = (a: Place, b?: Place): boolean =>
  a.id === b?.id && a.snap === b.snap && a.knot === b.knot;

/** Whether it says the same, in whatever order the last two are named. An axis comes before what it mirrors. */
export const bindsSame = (a: Constraint, b: Constraint): boolean =>
  a.type === b.type &&
  a.along === b.along &&
  [b.on, [...b.on.slice(0, -2), ...b.on.slice(-2).reverse()]].some(on =>
    a.on.every((place, i) => isSamePlace(place, on[i])),
  );

/** Whether it binds only pieces of the model around the sketch, which never move. */
export const isAround = ({ on }: Constraint): boolean => on.every(({ outside }) => outside !== undefined);

/** Whether some constraints contradict others, or only say once more what those do. */
export const isOverConstrained = (sketch: SketchData | undefined): boolean =>
  sketch?.constraints.some(({ status }) => status) ?? false;

/** The same sketch with other ids. */
export function renumbered(sketch: SketchData, idOf: (id: number) => number): SketchData {
  const own = new Set(sketch.curves.map(({ id }) => id));
  const renamed = (place: Place): Place => ({ ...place, id: idOf(place.id) });
  return {
    ...sketch,
    curves: sketch.curves.map(curve => ({
      ...curve,
      id: idOf(curve.id),
      first: curve.first && own.has(curve.first.id) ? renamed(curve.first) : undefined,
    })),
    constraints: sketch.constraints.map(one => ({
      ...one,
      id: idOf(one.id),
      on: one.on.map(place => (place.outside ? place : renamed(place))),
    })),
  };
}
