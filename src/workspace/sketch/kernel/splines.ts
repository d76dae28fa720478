// Changes of a spline. The kernel takes all of its points each time, by names.
import { Vector3 } from 'three';
import { chainOf } from '../../handles/alongCurve.ts';
import type { Spline } from '../../model/elements/Spline.ts';
import { GeomType } from '../../scene/enums.ts';
import { nearestOnChain } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { leastLength } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands } from './SketchCommands.ts';
import { SnapPointBuilder } from './SnapPointBuilder.ts';

const { SplineStartDir, SplineEndDir } = PointOnCurveType;
const { pointCoords, direcitonTwoPnts } = SnapPointBuilder;

type Points = readonly Vector3[];

/** The ends of the tangent handles. */
export interface Tips {
  start: Vector3;
  end: Vector3;
}

const isControlled = ({ params }: Spline) => params.type === GeomType.CONTROLNURBSCURVE;

export const isSpline = (element: ElementView): element is Spline =>
  element.params.type === GeomType.CONTROLNURBSCURVE ||
  element.params.type === GeomType.INTERPOLATIONNURBSCURVE;

/** The points that it runs through, or towards. */
export function pointsOf(spline: Spline): Vector3[] {
  const { ctrlPnts, intpPnts } = spline.params;
  const numbers = (isControlled(spline) ? ctrlPnts : intpPnts) ?? [];
  return Array.from({ length: numbers.length / 3 }, (_, i) => new Vector3().fromArray(numbers, 3 * i));
}

export const tipsOf = (spline: Spline): Tips => ({
  start: spline.getSnapPoint(SplineStartDir),
  end: spline.getSnapPoint(SplineEndDir),
});

export const reshape = (spline: Spline, points: Points, tips = tipsOf(spline)): KernelCommand[] =>
  changed(spline, named(points), tips);

/** The other points keep their numbers. */
export const withoutPoint = (spline: Spline, index: number): KernelCommand[] => {
  const { names, commands } = named(pointsOf(spline));
  return changed(spline, { names: names.toSpliced(index, 1), commands: commands.toSpliced(index, 1) });
};

function changed(spline: Spline, { names, commands }: Named, tips = tipsOf(spline)): KernelCommand[] {
  if (isControlled(spline)) return [...commands, SketchCommands.editCtrlCurve(spline.id, names)];
  const { shape, directions } = tangents(spline, tips);
  return [...directions, ...commands, SketchCommands.editIntpCurve(spline.id, { ...shape, points: names })];
}

/** Nothing where it has a point already. The kernel finds between which points the new one belongs. */
export function withPoint(spline: Spline, at: Vector3): KernelCommand[] {
  const points = pointsOf(spline);
  // A control point on the way between two others hardly changes the curve, nor does a point that lies on the curve.
  const added = nearestOnChain(isControlled(spline) ? points : chainOf(spline), at) ?? at;
  if (points.some(point => point.distanceTo(added) < leastLength())) return [];
  const { names, commands } = named(points);
  const name = `pnt${points.length + 1}`;
  const addition = pointCoords(added, name);
  if (isControlled(spline))
    return [...commands, addition, SketchCommands.insertCtrlCurve(spline.id, names, name)];
  const { shape, directions } = tangents(spline, tipsOf(spline));
  const insert = SketchCommands.insertIntpCurve(spline.id, { ...shape, points: names }, name);
  return [...commands, ...directions, addition, insert];
}

/** Names for points, and the commands that define them. */
interface Named {
  names: readonly string[];
  commands: readonly KernelCommand[];
}

export function named(points: Points): Named {
  const names = points.map((_, i) => `pnt${i + 1}`);
  return { names, commands: points.map((point, i) => pointCoords(point, `pnt${i + 1}`)) };
}

function tangents({ params }: Spline, tips: Tips) {
  const [start, end] = [params.startPoint, params.endPoint].map(point => new Vector3(...(point ?? []))) as [
    Vector3,
    Vector3,
  ];
  return {
    directions: [
      pointCoords(start, 'StartPnt1'),
      pointCoords(tips.start, 'StartPnt2'),
      direcitonTwoPnts('StartPnt1', 'StartPnt2', 'StartDir'),
      pointCoords(tips.end, 'EndPnt1'),
      pointCoords(end, 'EndPnt2'),
      direcitonTwoPnts('EndPnt1', 'EndPnt2', 'EndDir'),
    ],
    shape: {
      // With a wider limit, a narrow slit would close as soon as the user turns a tangent beside it.
      closed: start.distanceTo(end) < 0.01,
      directions: ['StartDir', 'EndDir'],
      magnitudes: [start.distanceTo(tips.start), end.distanceTo(tips.end)],
    },
  };
}
