// Names what the user picks, for commands that tell the points of a curve by their position. `elementInfoBuilder` does
// the same for panels that tell them by their type.
import type { Feature } from '../../model/features/Feature.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { featureName } from './elementNames.ts';
import {
  curveOf,
  entityOf,
  makeOriginPntInfo,
  makePlainInfo,
  type Picked,
  verticesOf,
  wholeLine,
} from './sharedInfo.ts';

export { makeAssElementInfo, makeEntityInfo } from './sharedInfo.ts';

const { CURVE, EDGE, DATUMLINE, ORIGINPOINT, POINTONCURVE, VERTEX, POINT } = ElementType;
const { Start, Middle, End, SplineStartDir, SplineEndDir } = PointOnCurveType;

export function makeElementInfo(element: Picked): ElementInfo {
  const { id, type, hi, normal } = element;
  if (type === ORIGINPOINT) return makeOriginPntInfo(id);
  if (type !== DATUMLINE) return makePlainInfo(element);
  const name = featureName(hi);
  if (name || !normal) return { name, type, id };
  return { name: element.name ?? '', type, id, vertices: verticesOf(normal) };
}

const start = { type: '起点', position: 'start' } as const;
const end = { type: '终点', position: 'end' } as const;
const points: Partial<Record<number, Pick<ElementInfo, 'type' | 'position'>>> = {
  [Start]: start,
  [SplineStartDir]: start,
  [Middle]: { type: '中点', position: 'middle' },
  [End]: end,
  [SplineEndDir]: end,
};

/** Any other point of a line makes the whole line, if `acceptLine` allows it. */
export function makePntInfoOnCurve(element: Picked, acceptLine = true): ElementInfo | undefined {
  const curve = curveOf(element);
  const point = points[element.pntType ?? 0];
  if (!point) {
    const line = wholeLine(curve, acceptLine);
    return line && makeElementInfo(line);
  }
  const entity = entityOf(curve);
  const inSketch = entity?.type === EntityType.SKETCH;
  const owner = inSketch ? elementManager.getElementType(curve.type) : featureName(entity?.featureId);
  return { name: `${owner}的${point.type}`, ...point, id: curve.id, elementType: POINTONCURVE };
}

/** For what can give a direction, alone or with a second point. */
export function makeAxisEleInfo(element: Picked, acceptLine: boolean): ElementInfo | undefined {
  const { type } = element;
  if (type === CURVE || type === POINTONCURVE) return makePntInfoOnCurve(element, acceptLine);
  const wholes: readonly ElementType[] = [EDGE, VERTEX, POINT, DATUMLINE, ORIGINPOINT];
  return wholes.includes(type) ? makeElementInfo(element) : undefined;
}

const unselectable: readonly unknown[] = ['Sketch', 'Extrude', 'Revolve', 'Sweep', 'Loft'];

export const isFeatureSelectable = ({ subType }: Feature): boolean => !unselectable.includes(subType);
