import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { constraint } from '../../scene/sketchPlane/constraintRecord.ts';
import { isEqual } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { type Place, pointsOf } from './Joint.ts';

const { Start, End } = PointOnCurveType;

const sideOf = ({ id, snap }: Place) => ({ id: Number(id), snap });

/** Binds the ends of these curves where they meet. */
export function joinEnds(curves: readonly ElementId[]): readonly KernelCommand[] {
  const ends = curves.flatMap(pointsOf).filter(({ snap }) => snap === Start || snap === End);
  const joints = ends.flatMap((end, i) => {
    const other = ends.slice(0, i).find(({ id, at }) => id !== end.id && isEqual(at, end.at));
    const { CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE } = ConstraintType;
    return other ? constraint(COINCIDENCE, sideOf(other), sideOf(end)) : [];
  });
  return joints.length > 0 ? [SketchCommands.addConstraints(joints)] : [];
}
