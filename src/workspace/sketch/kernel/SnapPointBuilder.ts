// Points, axes and directions that a later command of the same batch names.
import type { Vector3 } from 'three';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { buildersOf } from '../../session/hub/KernelCommand.ts';
import { command } from './SketchCommands.ts';

/** Elements go by their ids, and everything else by the name that its own command has given it. */
interface References {
  niId: number | string;
  niLineId: number | string;
  niSnapType: PointOnCurveType;
  pointRef: string;
  pnt1Ref: string;
  pnt2Ref: string;
  varRef: string;
}

export const SnapPointBuilder = {
  pointCoords: ({ x, y, z }: Vector3, name: string) => command('pointCoords', { x, y, z, varRef: name }),
  direcitonTwoPnts: (from: string, to: string, name: string) =>
    command('direcitonTwoPnts', { pnt1Ref: from, pnt2Ref: to, varRef: name }),

  // ------------------------------------------- not called yet: for tools that turn or move along axes
  snapPointEmpty: () => command('point'),
  ...buildersOf<References>()({
    pointElement: ['niId', 'niSnapType', 'varRef'],
    parAxisElement: ['niLineId', 'pointRef', 'varRef'],
    parAxisTwoPnts: ['pnt1Ref', 'pnt2Ref', 'pointRef', 'varRef'],
    direcitonElement: ['niLineId', 'varRef'],
    direcitonEmpty: ['varRef'],
  }),
};
