// An arc that goes on where a curve of the sketch ends.
import { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { GeomType } from '../../scene/enums.ts';
import { type ConstraintRecord, constraint } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView } from '../../scene/types.ts';
import type { Inference } from '../inference/infer.ts';
import { turnAbout } from '../inference/turns.ts';

const { Start, End, Center, OnCurve } = PointOnCurveType;

/** Closer to its start an arc would turn wildly with every move of the finger. */
const shortest = 1;

export interface Bend {
  center: Vector3;
  clockwise: boolean;
}

const leftOf = ({ x, y }: Vector3) => new Vector3(-y, x);

/** It leaves the curve straight on or across it, on the side to which the finger first goes. */
export class LeavingArc {
  readonly curve: ElementView;
  readonly start: Vector3;
  private readonly along: Vector3;
  private heading?: Vector3;

  private constructor(curve: ElementView, start: Vector3, along: Vector3) {
    this.curve = curve;
    this.start = start;
    this.along = along;
  }

  /** Nothing where the curve doesn't end. */
  static from(curve: ElementView, end: number): LeavingArc | undefined {
    const { startPoint, startVector, endPoint, endVector } = curve.params;
    const [point, vector] =
      end === Start ? [startPoint, startVector] : end === End ? [endPoint, endVector] : [];
    if (!point || !vector) return undefined;
    const along = toXoy(new Vector3(...vector).add(fromXoy(new Vector3()))).normalize();
    return new LeavingArc(curve, toXoy(new Vector3(...point)), along);
  }

  /** Nothing for an end that no arc reaches. */
  to(end: Vector3): Bend | undefined {
    const way = end.clone().sub(this.start);
    if (way.length() < shortest) return undefined;
    this.heading ??= this.headingTo(way);
    const aside = leftOf(this.heading);
    const center = this.start.clone().addScaledVector(aside, way.lengthSq() / (2 * way.dot(aside)));
    return Number.isFinite(center.x) ? { center, clockwise: way.dot(aside) < 0 } : undefined;
  }

  /** Where it makes a quarter or a half turn, if that is near. */
  turn(end: Vector3): Inference | undefined {
    const bend = this.to(end);
    return bend && turnAbout(bend.center, this.start, end);
  }

  /** The next place decides anew how it leaves. */
  forgetHeading(): void {
    this.heading = undefined;
  }

  /** Holds the arc, which the same command creates, to the curve's direction. `snap` stands for both curves. */
  constraints(snap: typeof OnCurve | 0 = OnCurve): ConstraintRecord[] {
    const id = Number(this.curve.id);
    const { CONSTRAINT_LOGICAL_TANGENCY: TANGENCY, CONSTRAINT_LOGICAL_POINT_ON_CURVE: ON_CURVE } =
      ConstraintType;
    if (this.heading && Math.abs(this.heading.dot(this.along)) > 0.5)
      return [constraint(TANGENCY, { id: -1, snap }, { id, snap })];
    // Across a line the arc has its centre on it.
    return this.curve.params.type === GeomType.LINE
      ? [constraint(ON_CURVE, { id: -1, snap: Center }, { id, snap: OnCurve })]
      : [];
  }

  private headingTo(way: Vector3): Vector3 {
    const [ahead, aside] = [way.dot(this.along), way.dot(leftOf(this.along))];
    return Math.abs(ahead) >= Math.abs(aside)
      ? this.along.clone().multiplyScalar(Math.sign(ahead))
      : leftOf(this.along).multiplyScalar(Math.sign(aside));
  }
}
