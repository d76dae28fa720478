// What a picked point has to do with what is drawn already, and how a command that creates geometry says so.
import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { buildConstraintData, type ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';

const {
  CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE,
  CONSTRAINT_LOGICAL_POINT_ON_CURVE: POINT_ON_CURVE,
  CONSTRAINT_LOGICAL_HORIZONTALITY: HORIZONTALITY,
  CONSTRAINT_LOGICAL_VERTICALITY: VERTICALITY,
} = ConstraintType;

/** A constraint with an element that exists. The snap type says which of its points is meant. */
export interface Inferred {
  type: ConstraintType;
  id: number;
  snap: PointOnCurveType | 0;
}

/** A picked point, in the sketch's own coordinates, with the constraints that it brings. */
export interface PickedPoint {
  at: Vector3;
  inferred: readonly Inferred[];
}

/** What a picked point is of the new geometry: one of its points, or 0 for any place on it. */
export type End = PointOnCurveType | 0 | { id: number; snap: PointOnCurveType };

/** The geometry that the same command creates. */
const created = -1;

export function constraintsOf({ at, inferred }: PickedPoint, end: End): ConstraintRecord[] {
  const { id: own, snap: ownSnap } = typeof end === 'object' ? end : { id: created, snap: end };
  const { x, y, z } = fromXoy(at);
  return inferred.map(({ type, id, snap }) => {
    switch (type) {
      case COINCIDENCE:
        return buildConstraintData([type, id, snap, 0, 0, 0, own, ownSnap, 0, 0, 0]);
      case POINT_ON_CURVE:
        // A new curve runs through the point, or its point lies on the curve.
        return ownSnap === 0
          ? buildConstraintData([type, id, snap, 0, 0, 0, own, 0, 0, 0, 0])
          : buildConstraintData([type, own, ownSnap, x, y, z, id, snap, x, y, z]);
      case HORIZONTALITY:
      case VERTICALITY:
        return buildConstraintData([type, own, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
      default:
        return buildConstraintData([type, own, 0, 0, 0, 0, id, 0, 0, 0, 0]);
    }
  });
}
