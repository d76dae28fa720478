// Where a section plane goes that the user puts on a face or a datum plane.
import { Matrix4, Vector3 } from 'three';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import type { ElementView, Instance } from '../../scene/types.ts';

const vector = (numbers: ArrayLike<number>) => new Vector3().fromArray(numbers as number[]);

export const isPlanar = (element: ElementView): boolean =>
  element.type === ElementType.DATUMPLANE ||
  (element instanceof FaceElement && element.surfaceType === GeomType.PLANE);

/**
 * The frame in the middle of a face, with its x axis along the normal, made of what the kernel tells. Gives nothing
 * for a face that isn't planar. `on` begins with a point of the face: the middle of a slanting face's box may lie
 * beside it.
 */
export function frameOfFace(
  reply: Message,
  instance: Instance | null,
  on?: ArrayLike<number>,
): Matrix4 | undefined {
  const { getA, getBoxValue, getData, getGeometry, getNormArray, getSurface } = ModelDataReader;
  const attribute = getA(getData<'ElementData'>(reply));
  const { MinCorner, MaxCorner } = getBoxValue(getGeometry(attribute)) ?? {};
  const norm = getNormArray(getSurface<'PlaneSurfaceData'>(attribute));
  if (!MinCorner?.length || !MaxCorner?.length || !norm?.length) return undefined;
  const normal = vector(norm).normalize();
  const center = vector(MinCorner).add(vector(MaxCorner)).divideScalar(2);
  if (on) center.addScaledVector(normal, vector(on).sub(center).dot(normal));
  if (instance) {
    normal.transformDirection(instance.getMatrixWorld());
    center.applyMatrix4(instance.getMatrixWorld());
  }
  return frameAlong(normal).setPosition(center);
}

export function frameAlong(x: Vector3): Matrix4 {
  const up = new Vector3(0, 1, 0);
  if (up.clone().cross(x).length() < 1e-4) up.set(1, 0, 0);
  const z = x.clone().cross(up).normalize();
  return new Matrix4().makeBasis(x, z.clone().cross(x), z);
}
