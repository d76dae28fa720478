import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Spot } from '../pointer/Spot.ts';
import type { PickedPoint } from './Inferred.ts';

const { CONSTRAINT_LOGICAL_COINCIDENCE, CONSTRAINT_LOGICAL_POINT_ON_CURVE } = ConstraintType;

export function infer({ at, element, snap }: Spot): PickedPoint {
  if (!element || !snap) return { at, inferred: [] };
  const type =
    snap === PointOnCurveType.OnCurve ? CONSTRAINT_LOGICAL_POINT_ON_CURVE : CONSTRAINT_LOGICAL_COINCIDENCE;
  return { at, inferred: [{ type, id: Number(element.id), snap }] };
}
