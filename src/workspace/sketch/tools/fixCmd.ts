// Keeps what is drawn where it is.
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { constraint, type Side } from '../../scene/sketchPlane/constraintRecord.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { isInner, isOutside, type Picks } from '../pointer/Picked.ts';

export const fixCmd = {
  createConstraints: (elements: readonly Side[]) =>
    SketchCommands.addConstraints(
      elements.map(element => constraint(ConstraintType.CONSTRAINT_LOGICAL_GROUND, element)),
    ),

  /** Not called yet: for a button that fixes all that is selected. The origin is fixed anyway. */
  checkElements: (picks: Picks): boolean =>
    picks.every(pick => !isOutside(pick) && !isInner(pick) && pick.snap !== PointOnCurveType.SnapPoint),
};
