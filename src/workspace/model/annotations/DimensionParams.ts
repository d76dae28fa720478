// What the service says of a dimension or label.
import { Vector3 } from 'three';
import type { Triple } from '../../scene/types.ts';
import type { GeometryReference } from '../elements/geometryReference.ts';

type Numbers = ArrayLike<number>;

export interface DimensionParams {
  /** In the model's unit of length, or in degrees. */
  systemValue?: number;
  /** A label's text, or a dimension's deviations, one a line. */
  text?: string;
  centerPnt?: Triple;
  /** The direction in which a distance is measured. */
  direction?: Triple;
  /** Three numbers for each point. */
  geomPnts?: Numbers;
  /** The point on which the text stands. */
  position?: Vector3;
  /** Twelve numbers: x axis, y axis, normal, origin. */
  refPlane?: Numbers;
  /** In degrees. */
  angle?: number;
  /** 0 leaves the choice to the drawing, 1 puts the arrow heads inside, and other numbers outside. */
  arrowPos?: number;
  dimColor?: number;
  leftArrowType?: number;
  rightArrowType?: number;
  lineType?: number;
  lineWidth?: number;
  /** How many points a label's leader has behind its first one. */
  leadType?: number;
  tolType?: number;
  tolPrecision?: number;
  frameType?: number;
  fontName?: string;
  fontSize?: number;
  isBold?: number;
  isItalic?: number;
  isAllSurfaces?: number;
  relViewId?: number;
}

/** Everything that a drawing is made of. */
export interface DrawingRecord extends DimensionParams {
  dimensionType: string;
  geometries: readonly GeometryReference[];
  furtherLines?: readonly string[];
  /** A variable of the document drives it. */
  isVariable: boolean;
  leftArrowType: number;
  rightArrowType: number;
}

export function pointsOf(numbers: Numbers = []): Vector3[] {
  const count = Math.floor(numbers.length / 3);
  return Array.from({ length: count }, (_, i) => new Vector3().fromArray(numbers as number[], 3 * i));
}
