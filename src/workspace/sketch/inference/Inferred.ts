// What a picked point has to do with what is drawn already, and how commands say so.
import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { type ConstraintRecord, constraint, type Side } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { idNow } from '../kernel/Change.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';

const {
  CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE,
  CONSTRAINT_LOGICAL_POINT_ON_CURVE: POINT_ON_CURVE,
  CONSTRAINT_LOGICAL_HORIZONTALITY: HORIZONTALITY,
  CONSTRAINT_LOGICAL_VERTICALITY: VERTICALITY,
  CONSTRAINT_LOGICAL_TANGENCY: TANGENCY,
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
export type End = PointOnCurveType | 0 | Side;

/** The geometry that the same command creates. */
const created = -1;

/** For some shapes the kernel wants the two elements of a constraint in another order and form. */
export type Drawn = 'line' | 'arc' | 'circle' | 'point' | 'polygon';

/** All inner points of a spline have one snap type, so only the place tells which of them is meant. */
const touchedSide = ({ id, snap }: Inferred, place: Vector3): Side => ({
  id,
  snap,
  at: snap === PointOnCurveType.Interpolation ? place : undefined,
});

/** For a command that creates geometry. */
export function constraintsOf(
  { at, inferred }: PickedPoint,
  end: End,
  drawn: Drawn = 'line',
): ConstraintRecord[] {
  const own = typeof end === 'object' ? end : { id: created, snap: end };
  const place = fromXoy(at);
  return inferred.map(one => {
    const { type, id } = one;
    const touched = touchedSide(one, place);
    // A new curve has no point at an ordinary place on it. It runs through what was picked there.
    switch (type === COINCIDENCE && own.snap === 0 ? POINT_ON_CURVE : type) {
      case COINCIDENCE:
        return drawn === 'polygon' ? constraint(type, own, touched) : constraint(type, touched, own);
      case POINT_ON_CURVE: {
        // A new circle runs through the point. Anything else has a point that lies on the curve.
        if (own.snap === 0) return constraint(POINT_ON_CURVE, touched, own);
        const [curve, point] = [touched, own].map(side => ({ ...side, at: place })) as [Side, Side];
        if (drawn === 'point') return constraint(type, curve, point);
        return constraint(type, drawn === 'arc' || drawn === 'circle' ? own : point, curve);
      }
      case HORIZONTALITY:
      case VERTICALITY:
        return constraint(type, { id: own.id });
      default:
        if (type === TANGENCY && drawn === 'arc') return constraint(type, touched, own);
        return drawn === 'circle'
          ? constraint(type, { id: own.id }, { id })
          : constraint(type, { id }, { id: own.id });
    }
  });
}

/** Binds a point that is there already to what it was set on. If either has gone since, nothing is bound. */
export function bindPoint(point: Side, { at, inferred }: PickedPoint): readonly KernelCommand[] {
  const place = fromXoy(at);
  const constraints = inferred.flatMap(one => {
    const [own, id] = [idNow(point.id), idNow(one.id)];
    if (own === undefined || id === undefined) return [];
    const bound = { ...point, id: own };
    return one.type === COINCIDENCE
      ? constraint(COINCIDENCE, touchedSide({ ...one, id }, place), bound)
      : constraint(one.type, bound, { id, at: place });
  });
  return constraints.length > 0 ? [SketchCommands.addConstraints(constraints)] : [];
}
