// An arc that goes on where a curve of the sketch ends.
import { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { GeomType } from '../../scene/enums.ts';
import { type ConstraintRecord, constraint } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { isBent } from '../../scene/sketchPlane/rounds.ts';
import { leastLength } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementView } from '../../scene/types.ts';
import { guidesAlong } from '../inference/guides.ts';
import type { Purpose } from '../inference/infer.ts';
import { turnAbout } from '../inference/turns.ts';
import { type Shape, turnLines } from '../preview/shapes.ts';

const { Start, End, Center, OnCurve } = PointOnCurveType;

export interface Bend {
  center: Vector3;
  clockwise: boolean;
}

/** Where a curve ends. */
export interface CurveEnd {
  readonly id: number;
  readonly at: Vector3;
  /** The direction in which it would go on. */
  readonly along: Vector3;
  readonly isLine: boolean;
}

/** Gives nothing where the curve has no such end. */
export function endOf({ id, params }: ElementView, snap: number): CurveEnd | undefined {
  const { startPoint, startVector, endPoint, endVector, type } = params;
  const [point, vector] =
    snap === Start ? [startPoint, startVector] : snap === End ? [endPoint, endVector] : [];
  if (!point || !vector) return undefined;
  const along = toXoy(new Vector3(...vector).add(fromXoy(new Vector3()))).normalize();
  if (snap === Start) along.negate();
  return { id: Number(id), at: toXoy(new Vector3(...point)), along, isLine: type === GeomType.LINE };
}

const leftOf = ({ x, y }: Vector3) => new Vector3(-y, x);

/**
 * An arc that begins at a curve's end, in the curve's direction or at right angles to it. The first move of the finger
 * decides which.
 */
export class LeavingArc {
  private readonly from: CurveEnd;
  private heading?: Vector3;

  constructor(from: CurveEnd) {
    this.from = from;
  }

  /** Gives nothing for an end that no arc reaches. */
  to(end: Vector3): Bend | undefined {
    const { at } = this.from;
    const way = end.clone().sub(at);
    // Closer to its start the arc would turn wildly with every move of the finger.
    if (way.length() < leastLength()) return undefined;
    this.heading ??= this.headingTo(way);
    // An arc that leaves at right angles would be a straight line if it ended right beside the curve. Whoever points
    // there means a half turn.
    return this.bend(way, this.heading) ?? this.bend(way, this.from.along);
  }

  private bend(way: Vector3, heading: Vector3): Bend | undefined {
    const aside = leftOf(heading);
    const radius = way.lengthSq() / (2 * way.dot(aside));
    if (!isBent(Math.abs(radius), way.length())) return undefined;
    return { center: this.from.at.clone().addScaledVector(aside, radius), clockwise: radius < 0 };
  }

  /** The curve's directions, and the radii of an arc that makes a quarter or a half turn. */
  aidsTo(end: Vector3): Shape[] {
    const { at, along } = this.from;
    const bend = this.to(end);
    return [guidesAlong(at, along), ...(bend ? [turnLines(bend.center, at, end)] : [])];
  }

  /** The end snaps to a quarter or a half turn, and never to a place that no arc reaches. */
  readonly purpose: Purpose = {
    turn: end => {
      const bend = this.to(end);
      return bend && turnAbout(bend.center, this.from.at, end);
    },
    fits: end => this.to(end) !== undefined,
  };

  /** The arc may leave the curve in another direction for the next place. */
  forgetHeading(): void {
    this.heading = undefined;
  }

  /**
   * Keeps the arc in the direction in which it leaves the curve. The constraint names both curves with the same
   * `snap`.
   */
  constraints({ center }: Bend, snap: typeof OnCurve | 0 = OnCurve): ConstraintRecord[] {
    const { id, at, along, isLine } = this.from;
    const { CONSTRAINT_LOGICAL_TANGENCY: TANGENCY, CONSTRAINT_LOGICAL_POINT_ON_CURVE: ON_CURVE } =
      ConstraintType;
    if (Math.abs(center.clone().sub(at).normalize().dot(along)) < 0.5)
      return [constraint(TANGENCY, { id: -1, snap }, { id, snap })];
    // An arc that leaves a line at right angles has its centre on that line.
    return isLine ? [constraint(ON_CURVE, { id: -1, snap: Center }, { id, snap: OnCurve })] : [];
  }

  private headingTo(way: Vector3): Vector3 {
    const { along } = this.from;
    const [ahead, aside] = [way.dot(along), way.dot(leftOf(along))];
    return Math.abs(ahead) >= Math.abs(aside)
      ? along.clone().multiplyScalar(Math.sign(ahead))
      : leftOf(along).multiplyScalar(Math.sign(aside));
  }
}
