import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { PickedPoint } from '../inference/Inferred.ts';
import { type CurveEnd, endOf, LeavingArc } from './LeavingArc.ts';

/** Where a piece of a chain ends and the next one begins. It follows that piece, wherever the kernel puts it. */
export class ChainEnd implements PickedPoint, CurveEnd {
  readonly id: number;
  private readonly snap: PointOnCurveType;
  /** The next piece is an arc, or a line. */
  readonly isBent: boolean;
  readonly leaving = new LeavingArc(this);
  private last: CurveEnd;

  constructor(id: number, snap: PointOnCurveType, last: CurveEnd, isBent = false) {
    this.id = id;
    this.snap = snap;
    this.last = last;
    this.isBent = isBent;
  }

  /** Gives the same end for an arc or a line. An arc chooses its direction anew. */
  bend(isBent: boolean): ChainEnd {
    return new ChainEnd(this.id, this.snap, this.end, isBent);
  }

  get at(): Vector3 {
    return this.end.at;
  }
  get along(): Vector3 {
    return this.end.along;
  }
  get isLine(): boolean {
    return this.end.isLine;
  }
  get inferred() {
    const { id, snap } = this;
    return sketchManager.getElementById(id)
      ? [{ type: ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE, id, snap }]
      : [];
  }

  /** Undo may have taken the piece away. */
  private get end(): CurveEnd {
    const element = sketchManager.getElementById(this.id);
    this.last = (element && endOf(element, this.snap)) ?? this.last;
    return this.last;
  }
}
