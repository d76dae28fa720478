// Points and directions that a later command of the same batch names.
import type { Vector3 } from 'three';
import { command } from './SketchCommands.ts';

export const SnapPointBuilder = {
  pointCoords: ({ x, y, z }: Vector3, name: string) => command('pointCoords', { x, y, z, varRef: name }),
  direcitonTwoPnts: (from: string, to: string, name: string) =>
    command('direcitonTwoPnts', { pnt1Ref: from, pnt2Ref: to, varRef: name }),
};

/** Names the points of a spline "pnt1", "pnt2" and so on. */
export function namedPoints(points: readonly Vector3[]) {
  const names = points.map((_, i) => `pnt${i + 1}`);
  return { names, commands: points.map((point, i) => SnapPointBuilder.pointCoords(point, `pnt${i + 1}`)) };
}
