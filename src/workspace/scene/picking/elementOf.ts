import { type BufferGeometry, type Object3D, Vector3 } from 'three';
import { ElementType, GeomType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import type { ElementView, RayHit } from '../types.ts';

/** An object may be hit for one of many elements. The hit then names the element. */
export function elementOf({ elementRef, object }: RayHit): ElementView | null {
  return elementRef ?? Element.findElementRef(object);
}

/** The same, but a point on a curve stands for its curve. */
export function wholeElementOf({ elementRef, object }: RayHit): ElementView | null {
  if (elementRef) return elementRef;
  const element = Element.findElementRef(object);
  return element && Element.findElementRefofElement(element);
}

/** The border of a datum plane is picked like other lines. */
export function isPlaneFace(hit: RayHit): boolean {
  const { object } = hit;
  return (
    elementOf(hit)?.type === ElementType.DATUMPLANE && !('isLine' in object) && !('isLineSegments2' in object)
  );
}

export function isFlatFace(hit: RayHit): boolean {
  const face: (ElementView & { surfaceType?: GeomType }) | null = elementOf(hit);
  return face?.surfaceType === GeomType.PLANE;
}

/** A ray's hit on a point names the place on the ray. */
export function placeOf({ object, point, index }: RayHit): Vector3 {
  const { position } = (object as Object3D & { geometry?: BufferGeometry }).geometry?.attributes ?? {};
  if (!('isPoints' in object) || !position) return point.clone();
  return new Vector3().fromBufferAttribute(position, index ?? 0).applyMatrix4(object.matrixWorld);
}
