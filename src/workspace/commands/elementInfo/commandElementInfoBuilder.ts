// What commands take for an axis, and which features they can take.
import type { Feature } from '../../model/features/Feature.ts';
import { ElementType } from '../../scene/enums.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { makeElementInfo, makePntInfoOnCurve } from './elementInfoBuilder.ts';
import type { Picked } from './sharedInfo.ts';

const { CURVE, EDGE, DATUMLINE, ORIGINPOINT, POINTONCURVE, VERTEX, POINT } = ElementType;
const wholes: readonly ElementType[] = [EDGE, VERTEX, POINT, DATUMLINE, ORIGINPOINT];

const { Start, Middle, End, SplineStartDir, SplineEndDir } = PointOnCurveType;
const points: readonly (PointOnCurveType | undefined)[] = [Start, Middle, End, SplineStartDir, SplineEndDir];

/** For what can give a direction, alone or with a second point. A tap beside a line's points can mean the whole line. */
export function makeAxisEleInfo(element: Picked, acceptLine: boolean): ElementInfo | undefined {
  const { type, pntType } = element;
  if (wholes.includes(type)) return makeElementInfo(element);
  if (type !== CURVE && type !== POINTONCURVE) return undefined;
  const info = makePntInfoOnCurve(element, acceptLine);
  return info?.type === POINTONCURVE && !points.includes(pntType) ? undefined : info;
}

const unselectable: readonly unknown[] = ['Sketch', 'Extrude', 'Revolve', 'Sweep', 'Loft'];

export const isFeatureSelectable = ({ subType }: Feature): boolean => !unselectable.includes(subType);
