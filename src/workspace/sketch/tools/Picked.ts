// What tools pick of what is drawn already, and of the model around it.
import type { Vector3 } from 'three';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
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
  /** It belongs to the model around the sketch. */
  isOutside: boolean;
}

export type Picks = readonly Picked[];

export const pickAt = ({ element, touched, snap, at }: Spot): Picked | undefined =>
  element &&
  touched && { element, touched, id: element.id, snap, point: fromXoy(at), isOutside: !isDrawn(element) };

/** Both may have an element with the same id: the model still shows the sketch as it was. */
const isDrawn = (element: ElementView) => sketchManager.getElementById(element.id) === element;

type Curve = ElementView & { curvePoints?: readonly ElementView[] };

/** The kernel's answers make elements anew. Gives the same pick with the present ones, or nothing if they are gone. */
export function present(pick: Picked): Picked | undefined {
  const { id, isOutside, touched } = pick;
  const element: Curve | null | undefined = isOutside
    ? elementManager.getElement(id)
    : sketchManager.getElementById(id);
  if (element === pick.element) return pick;
  const same =
    touched === pick.element ? element : element?.curvePoints?.find(point => point.id === touched.id);
  return element && same ? { ...pick, element, touched: same } : undefined;
}

export const presentOf = (picks: Picks): Picks => picks.flatMap(pick => present(pick) ?? []);

/** The curve itself is meant, none of its points. */
export const isWhole = ({ snap }: Picked) => snap === PointOnCurveType.OnCurve;
export const isLine = ({ element }: Picked) => element.params.type === GeomType.LINE;
export const isOutside = (pick: Picked) => pick.isOutside;
/** An inner point of a spline. The user can draw on from it, but nothing can be bound to it later. */
export const isInner = ({ snap }: Picked) =>
  [SplineStartDir, SplineEndDir, Interpolation].some(inner => inner === snap);
