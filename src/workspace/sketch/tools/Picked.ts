// What tools pick of what is drawn already, and of the model around it.
import type { Vector3 } from 'three';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView } from '../../scene/types.ts';
import type { Reference } from '../kernel/SketchCommands.ts';
import type { Spot } from '../pointer/Spot.ts';

const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;
const { SplineStartDir, SplineEndDir, Interpolation } = PointOnCurveType;
export const points = [SNAPPOINT, POINT, POINTONCURVE, VERTEX] as const;
export const curves = [CURVE, EDGE] as const;

/** An element, which of its points is meant, and where it was touched in the model's coordinates. */
export interface Picked extends Reference {
  element: ElementView;
  /** The element, or the point of it that shows as selected. */
  touched: ElementView;
  point: Vector3;
}

export type Picks = readonly Picked[];

export const pickAt = ({ element, touched, snap, at }: Spot): Picked | undefined =>
  element && touched && { element, touched, id: element.id, snap, point: fromXoy(at) };

/** The curve itself is meant, none of its points. */
export const isWhole = ({ snap }: Picked) => snap === PointOnCurveType.OnCurve;
export const isLine = ({ element }: Picked) => element.params.type === GeomType.LINE;
/** It belongs to the model around the sketch. */
export const isOutside = ({ element }: Picked) => sketchManager.getElementById(element.id) !== element;
/** An inner point of a spline. The user can draw on from it, but nothing can be bound to it later. */
export const isInner = ({ snap }: Picked) =>
  [SplineStartDir, SplineEndDir, Interpolation].some(inner => inner === snap);
