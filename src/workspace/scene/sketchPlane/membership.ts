import { type Object3D, Vector3 } from 'three';
import { ElementType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import type { ElementView, Triple } from '../types.ts';
import { isEqualPoint } from './lines.ts';

/**
 * The cosine between the plane's normal and the direction from its origin. So the limits below are angles, not
 * distances.
 */
function offPlane(point: Vector3): number {
  const direction = point.clone().sub(sketchManager.sketchOrigin).normalize();
  return Math.abs(direction.dot(sketchManager.sketchNorm));
}

/** Not called yet. */
export function pntOnPlane(point: Vector3): boolean {
  return offPlane(point) < 1e-4;
}

/**
 * Tells whether an element lies in the sketch: by its own point if it has one, otherwise by the given one.
 * Not called yet.
 */
export function isPntOnSketch(element: ElementView & { point?: Triple }, point: Vector3): boolean {
  switch (element.type) {
    case ElementType.DIMENSION:
    case ElementType.CONSTRAINT:
    case ElementType.SKETCHREGION:
      return false;
    case ElementType.VERTEX:
    case ElementType.POINT:
      return offPlane(element.point ? new Vector3(...element.point) : point) < 0.001;
    case ElementType.SNAPPOINT:
      return offPlane(element.params.position ?? point) < 0.001;
    default:
      return offPlane(point) < 0.001;
  }
}

/** Tells whether a point of an arc's circle lies on the arc, which is on the same side of the chord as its middle. */
export function isPntOnArc(point: Vector3, arc: Pick<ElementView, 'params'>): boolean {
  const { startPoint, middlePoint, endPoint } = arc.params;
  if (!startPoint || !middlePoint || !endPoint) return false;
  const [start, middle, end] = [startPoint, middlePoint, endPoint].map(triple => new Vector3(...triple)) as [
    Vector3,
    Vector3,
    Vector3,
  ];
  if ([start, end].some(tip => isEqualPoint(tip, point))) return true;
  const side = (seen: Vector3) => start.clone().sub(seen).cross(end.clone().sub(seen));
  return side(middle).dot(side(point)) > 0;
}

/**
 * Tells whether an element, or that of a display object, belongs to the model around the edited sketch.
 * Not called yet.
 */
export function isOutWork(object: ElementView | Object3D): boolean {
  const element = 'isObject3D' in object ? Element.findElementRef(object) : object;
  return !element || !sketchManager.getElementById(Element.findElementRefofElement(element).id);
}
