import { ElementType } from '../enums.ts';
import { sketchMode } from '../sketchMode.ts';
import type { ElementView } from '../types.ts';
import { isEllipseSplitPoint, PointOnCurveType } from './pointTypes.ts';

export const PointFilterType = {
  POINT: 'point',
  ENDPOINT: 'endpoint',
  CENTER: 'center',
  MIDDLE: 'middle',
  QUADRANT: 'quadrant',
  CONTROL: 'control',
  INTERSECT: 'intersection',
  TANGENT: 'tangent',
} as const;
export type PointFilterType = (typeof PointFilterType)[keyof typeof PointFilterType];

/** Points on curves have a role; capture points of a drawing tool tell what they capture. */
type PointView = Pick<ElementView, 'type'> & { pntType?: PointOnCurveType; captureType?: string };

const { Start, End, Center, Middle, SplineStartDir, SplineEndDir, Control, Interpolation } = PointOnCurveType;

const onCurve = ({ type, pntType }: PointView, ...roles: PointOnCurveType[]) =>
  type === ElementType.POINTONCURVE && pntType !== undefined && roles.includes(pntType);

const accepts: Record<PointFilterType, (element: PointView) => boolean> = {
  point: ({ type }) => type === ElementType.POINT,
  endpoint: element => element.type === ElementType.VERTEX || onCurve(element, Start, End),
  center: element => onCurve(element, Center),
  middle: element => onCurve(element, Middle),
  quadrant: ({ type, pntType }) => type === ElementType.POINTONCURVE && isEllipseSplitPoint(pntType),
  control: element => onCurve(element, SplineStartDir, SplineEndDir, Control, Interpolation),
  intersection: ({ captureType }) => captureType === PointFilterType.INTERSECT,
  tangent: ({ captureType }) => captureType === PointFilterType.TANGENT,
};

const pointTypes: ReadonlySet<ElementType> = new Set([
  ElementType.VERTEX,
  ElementType.POINT,
  ElementType.POINTONCURVE,
]);

/** Which points a tap can pick while a sketch is edited. */
export class PointPickFilter {
  filterTypes = this.getAllTypes();

  /** All but the quarter points of ellipses, which can't be picked in a sketch. */
  getAllTypes(): PointFilterType[] {
    const { POINT, ENDPOINT, CENTER, MIDDLE, CONTROL, TANGENT, INTERSECT } = PointFilterType;
    return [POINT, ENDPOINT, CENTER, MIDDLE, CONTROL, TANGENT, INTERSECT];
  }

  needFilter({ type }: PointView): boolean {
    return sketchMode.active && pointTypes.has(type);
  }

  filter(element: PointView): boolean {
    return !this.needFilter(element) || this.filterTypes.some(type => accepts[type](element));
  }
}

export const pointPickFilter = new PointPickFilter();
