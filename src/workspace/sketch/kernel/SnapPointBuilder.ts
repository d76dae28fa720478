// Points and directions that a later command of the same batch names.
import type { Vector3 } from 'three';
import { command } from './SketchCommands.ts';

export const SnapPointBuilder = {
  pointCoords: ({ x, y, z }: Vector3, name: string) => command('pointCoords', { x, y, z, varRef: name }),
  direcitonTwoPnts: (from: string, to: string, name: string) =>
    command('direcitonTwoPnts', { pnt1Ref: from, pnt2Ref: to, varRef: name }),
};
