// What the kernel tells of an edited feature's points, lines and directions, as infos for the slots of its command:
// `picks.restore` takes them. Not called yet: for commands with such slots.
import { EdgeElement } from '../../model/elements/EdgeElement.ts';
import { DirectionType } from '../../scene/enums.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { makeElementInfo, makePntInfoOnCurve } from './elementInfoBuilder.ts';
import { elementAt, makeOriginPntInfo, makePlacedInfo, type Picked } from './sharedInfo.ts';

interface Stored {
  /** The instance in which it is. */
  CompId?: string | null;
}
export interface StoredPoint extends Stored {
  /** The origin has none. */
  SnapId?: ElementId | null;
  SnapType: number;
}
export interface StoredLine extends Stored {
  LineId: ElementId;
}
/** A line, or two points. */
export interface StoredDirection extends Partial<StoredLine> {
  DirType: number;
  Pnt1?: StoredPoint;
  Pnt2?: StoredPoint;
}

type Curve = Picked & { curvePoints?: readonly Picked[] };

export function makePntInfo({ SnapId, SnapType }: StoredPoint): ElementInfo | undefined {
  if (!SnapId) return SnapType === PointOnCurveType.Middle ? makeOriginPntInfo() : undefined;
  const element: Curve | undefined = elementAt(SnapId);
  if (element instanceof EdgeElement) element.buildMiddlePoint();
  if (!element?.curvePoints) return element && makeElementInfo(element);
  const point = element.curvePoints.find(({ pntType }) => pntType === SnapType);
  return point && makePntInfoOnCurve(point, false);
}

function placed(id: ElementId, instanceId: string): ElementInfo | undefined {
  const element = elementAt(id, instanceId);
  return element && makePlacedInfo(element, instanceId);
}

export const makeAssPntInfo = (point: StoredPoint): ElementInfo | undefined =>
  point.CompId && point.SnapId ? placed(point.SnapId, point.CompId) : makePntInfo(point);

export function makeAssLineInfo({ LineId, CompId }: StoredLine): ElementInfo | undefined {
  if (CompId) return placed(LineId, CompId);
  const line = elementAt(LineId);
  return line && makeElementInfo(line);
}

export function makeDirInfo({ DirType, LineId, CompId, Pnt1, Pnt2 }: StoredDirection): ElementInfo[] {
  const { Direction_LINE, Direction_TWO_POINTS } = DirectionType;
  const infos: (ElementInfo | undefined)[] = [];
  if (DirType === Direction_LINE && LineId) infos.push(makeAssLineInfo({ LineId, CompId }));
  if (DirType === Direction_TWO_POINTS)
    infos.push(Pnt1 && makeAssPntInfo(Pnt1), Pnt2 && makeAssPntInfo(Pnt2));
  return infos.filter(info => info !== undefined);
}

export const makeAxisInfo = ({
  AxisType,
  ...axis
}: Omit<StoredDirection, 'DirType'> & { AxisType: number }): ElementInfo[] =>
  makeDirInfo({ ...axis, DirType: AxisType });
