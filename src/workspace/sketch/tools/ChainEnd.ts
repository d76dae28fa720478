import type { Vector3 } from 'three';
import type { PickedPoint } from '../inference/Inferred.ts';
import type { Joint } from './Joint.ts';
import { type CurveEnd, endOf, LeavingArc } from './LeavingArc.ts';

/** Where a piece of a chain ends and the next one begins. It follows the piece, also while that is on its way. */
export class ChainEnd implements PickedPoint, CurveEnd {
  /** The next piece is an arc, or a line. */
  readonly isBent: boolean;
  readonly isLine: boolean;
  readonly leaving = new LeavingArc(this);
  private readonly joint: Joint;
  private readonly drawnAlong: Vector3;

  constructor(joint: Joint, drawnAlong: Vector3, isLine: boolean, isBent = false) {
    this.joint = joint;
    this.drawnAlong = drawnAlong;
    this.isLine = isLine;
    this.isBent = isBent;
  }

  /** Gives the same end for an arc or a line. An arc chooses its direction anew. */
  bend(isBent: boolean): ChainEnd {
    return new ChainEnd(this.joint, this.drawnAlong, this.isLine, isBent);
  }

  get at(): Vector3 {
    return this.joint.at;
  }
  get inferred() {
    return this.joint.inferred;
  }
  get id(): number {
    return this.inferred[0]?.id ?? this.joint.id;
  }
  get along(): Vector3 {
    const { element } = this.joint;
    const [held] = this.inferred;
    return (element && held && endOf(element, held.snap)?.along) || this.drawnAlong;
  }
}
