// The user can draw on from pieces that the kernel has yet to make.
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { type Inference, infer, type Purpose } from '../inference/infer.ts';
import type { Spot } from '../pointer/Spot.ts';
import { pieces } from './pieces.ts';

const { OnCurve } = PointOnCurveType;

/** Moves the spot onto such a piece where that is nearer than what is drawn. */
export function ontoPiece(spot: Spot): Spot {
  const { at, snap, reach } = spot;
  if (snap !== 0 && snap !== OnCurve) return spot;
  const joint = pieces.pointAt(at, reach) ?? (snap ? undefined : pieces.rimAt(at, reach));
  return joint ? { at: joint.at, snap: 0, reach } : spot;
}

/** What the user means by the spot, also on such a piece. */
export function inferAt(spot: Spot, purpose: Purpose): Inference {
  const isDrawn = spot.element || purpose.isFree;
  const joint = isDrawn ? undefined : (pieces.pointAt(spot.at) ?? pieces.rimAt(spot.at));
  if (!joint) return infer(spot, purpose);
  const type = ConstraintType.CONSTRAINT_LOGICAL_POINT_ON_CURVE;
  const inferred = purpose.through
    ? // Two round curves that meet somewhere don't hold together.
      joint.inferred.flatMap(held => (held.snap === OnCurve ? [] : { ...held, type }))
    : joint.inferred;
  return { at: joint.at, inferred, suggestions: inferred };
}
