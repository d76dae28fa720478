import {
  Box3,
  InstancedMesh,
  LineSegments,
  type Material,
  type Matrix4,
  Mesh,
  type Object3D,
  Sphere,
} from 'three';
import { InstancedLineSegments } from './InstancedLineSegments.ts';

type Repeated = (Mesh | LineSegments) & { material: Material | Material[] };

/** For fewer objects another program for the graphics processor isn't worth it. */
const worthwhile = 200;

/**
 * Gives a single object in place of all that have one shape and one look. The result has to go to `releaseInstanced` in
 * the end.
 */
export function joinRepeated(objects: readonly Object3D[]): readonly Object3D[] {
  if (objects.length < worthwhile) return objects;
  const others: Object3D[] = [];
  const repeated = new Map<Mesh['geometry'], Repeated[][]>();
  for (const object of objects) {
    if (!canRepeat(object)) {
      others.push(object);
      continue;
    }
    const sameShape = repeated.get(object.geometry) ?? [];
    repeated.set(object.geometry, sameShape);
    const same = sameShape.find(([first]) => first && looksLike(first, object));
    if (same) same.push(object);
    else sameShape.push([object]);
  }
  for (const same of [...repeated.values()].flat()) {
    if (same.length === 1) others.push(...same);
    else others.push(joined(same));
  }
  return others;
}

/** Frees the lists of places. Geometries and materials belong to others. */
export function releaseInstanced(objects: readonly Object3D[]): void {
  for (const object of objects)
    if (object instanceof InstancedMesh || object instanceof InstancedLineSegments) object.dispose();
}

/** The renderer takes front for back where an instance is mirrored. Wide lines repeat a segment already. */
const canRepeat = (object: Object3D): object is Repeated =>
  (object instanceof Mesh || object instanceof LineSegments) &&
  !('isInstancedMesh' in object || 'isLineSegments2' in object) &&
  object.matrixWorld.determinant() > 0;

const looksLike = (a: Repeated, b: Repeated) =>
  a.material === b.material && a.renderOrder === b.renderOrder && a.layers.mask === b.layers.mask;

function joined(same: readonly Repeated[]): Object3D {
  const [{ geometry, material, renderOrder, layers }] = same as readonly [Repeated];
  const object =
    same[0] instanceof LineSegments
      ? new InstancedLineSegments(geometry, material as Material, same.length)
      : new InstancedMesh(geometry, material as Material, same.length);
  for (const [slot, { matrixWorld }] of same.entries()) object.setMatrixAt(slot, matrixWorld);
  object.renderOrder = renderOrder;
  object.layers.mask = layers.mask;
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  object.boundingBox = boxAround(
    geometry.boundingBox ?? new Box3(),
    same.map(({ matrixWorld }) => matrixWorld),
  );
  object.boundingSphere = object.boundingBox.getBoundingSphere(new Sphere());
  return object;
}

const placed = new Box3();

/** Around something at all its places. */
export function boxAround(box: Box3, places: Iterable<Matrix4>): Box3 {
  const around = new Box3();
  for (const place of places) around.union(placed.copy(box).applyMatrix4(place));
  return around;
}
