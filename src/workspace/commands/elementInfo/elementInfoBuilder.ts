// Names what the user picks, for panels that tell the points of a curve by their type. See `commandElementInfoBuilder`.
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { isEllipseSplitPoint, PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Instance } from '../../scene/types.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { featureName } from './elementNames.ts';
import {
  curveOf,
  entityOf,
  makeEntityInfo,
  makeOriginPntInfo,
  makeAssElementInfo as makePlainAssElementInfo,
  makePlainInfo,
  type Picked,
  verticesOf,
  wholeLine,
} from './sharedInfo.ts';

export { makeEntityInfo };

const { DATUMLINE, ORIGINPOINT, POINTONCURVE, SKETCHREGION } = ElementType;
const { Start, Middle, End, Center, SplineStartDir, SplineEndDir } = PointOnCurveType;

export function makeElementInfo(element: Picked | null | undefined): ElementInfo | null {
  if (!element) return null;
  const { id, type, hi, normal } = element;
  if (type === ORIGINPOINT) return makeOriginPntInfo();
  if (type === POINTONCURVE) return makePntInfoOnCurve(element, false) ?? null;
  if (type === SKETCHREGION) return makeEntityInfo(element.entityId) ?? null;
  if (type !== DATUMLINE) return makePlainInfo(element);
  const line = { name: element.name || featureName(hi), type, id };
  return normal ? { ...line, datumPlaneId: element.datumPlaneRef?.id, vertices: verticesOf(normal) } : line;
}

/** A line of a datum plane is the same in every instance. */
export function makeAssElementInfo(element: Picked, instanceId: string): ElementInfo {
  const info = makePlainAssElementInfo(element, instanceId);
  if (!element.datumPlaneRef || !element.normal) return info;
  return { ...info, instanceId: undefined, vertices: verticesOf(element.normal) };
}

export const makeInstanceInfo = ({ name, id }: Instance): ElementInfo => ({ name, type: '', instanceId: id });

const curveWords: Partial<Record<number, string>> = {
  [GeomType.LINE]: '线',
  [GeomType.ARC]: '圆弧',
  [GeomType.CIRCLE]: '圆',
  [GeomType.ELLIPSE]: '椭圆',
  [GeomType.ELLIPSEARC]: '椭圆弧',
  [GeomType.INTERPOLATIONNURBSCURVE]: '样条曲线',
  [GeomType.CONTROLNURBSCURVE]: '样条曲线',
};

const pointWords: Partial<Record<number, string>> = {
  [Start]: '的起点',
  [SplineStartDir]: '的起点',
  [Middle]: '的中点',
  [End]: '的终点',
  [SplineEndDir]: '的终点',
  [Center]: '的中心点',
};

/** Without a point type, or with one that has no word, a line is taken as a whole if `acceptLine` allows it. */
export function makePntInfoOnCurve(element: Picked, acceptLine = true): ElementInfo | undefined {
  const curve = curveOf(element);
  const { pntType } = element;
  const word = isEllipseSplitPoint(pntType) ? '的象限点' : pointWords[pntType ?? 0];
  const line = word ? undefined : wholeLine(curve, acceptLine);
  if (line) return makeElementInfo(line) ?? undefined;
  if (!pntType) return undefined;
  const entity = entityOf(curve);
  const inSketch = entity?.type === EntityType.SKETCH;
  const owner = inSketch ? (curveWords[curve.params.type ?? 0] ?? '曲线') : featureName(entity?.featureId);
  return { name: owner + (word ?? ''), type: POINTONCURVE, id: curve.id, pointType: pntType };
}
