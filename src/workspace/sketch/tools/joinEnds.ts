import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { constraint } from '../../scene/sketchPlane/constraintRecord.ts';
import { toXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqual } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { candidateOf } from '../inference/candidates.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { isSpline, pointsOf as splinePoints } from '../kernel/splines.ts';

const { Start, End, Interpolation } = PointOnCurveType;

/** A point of an element. */
interface Place {
  id: ElementId;
  snap: PointOnCurveType;
  at: Vector3;
}

export function pointsOf(id: ElementId): Place[] {
  const element = sketchManager.getElementById(id);
  if (!element) return [];
  const inner = isSpline(element) ? splinePoints(element).map(at => [Interpolation, toXoy(at)] as const) : [];
  // The ends of a spline are also among its inner points. They come first, so that they are found as ends.
  return [...candidateOf(element).points, ...inner].map(([snap, at]) => ({ id, snap, at }));
}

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
