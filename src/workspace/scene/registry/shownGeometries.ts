import { Box3, type BufferGeometry, type InstancedMesh, Matrix4, type Object3D, type Vector3 } from 'three';
import { ElementType, EntityType } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { Element } from './Element.ts';
import { entityManager } from './entityManager.ts';

const standardPlanes: readonly (string | null | undefined)[] = ['XY', 'YZ', 'XZ'];
const standardAxes: readonly unknown[] = ['X', 'Y', 'Z'];
const originId = 0;

/** The matrix and the box are in world coordinates and valid only during the call. */
type Visit = (geometry: BufferGeometry, place: Matrix4, box: Box3) => void;

/** In millimetres: a thousand kilometres. */
const farthest = 1e9;

/** The box around all that the scene shows of the model. */
export function boxOfShown(includeHidden: boolean): Box3 {
  if (!sceneAccess) return new Box3();
  const { entityGroup } = sceneAccess;
  const shown = entityGroup.boxOfBodies(includeHidden);
  for (const child of entityGroup.others) if (counts(child, includeHidden)) shown.union(boxOf(child));
  return shown;
}

/** The box around an object of the model, hidden or not. */
export function boxOf(object: Object3D): Box3 {
  const around = new Box3();
  visitObject(object, (_, __, box) => around.union(box));
  return around;
}

/** Calls for each geometry that the scene shows of the model, at each of its places. */
export function visitShown(includeHidden: boolean, visit: Visit): void {
  for (const child of sceneAccess?.entityGroup.children ?? []) {
    if (counts(child, includeHidden)) visitObject(child, visit);
  }
}

function visitObject(root: Object3D, visit: Visit): void {
  root.updateMatrixWorld();
  root.traverse(object => {
    if (object.children.length === 0) visitPlaces(object, visit);
  });
}

function counts(object: Object3D, includeHidden: boolean): boolean {
  const element = object.elementRef ?? object.children[0]?.elementRef;
  // The model may lie far away from its origin, from that of an open sketch, and from the standard planes and axes.
  if (element?.id === originId || standardAxes.includes(object.entityId)) return false;
  // Icons stand off by pixels. Seen from afar that is far outside the model, and no fit would find back to it.
  if (element?.type === ElementType.CONSTRAINT) return false;
  if (element?.type === ElementType.DATUMPLANE) {
    const feature =
      element instanceof Element && element.hi !== undefined
        ? modelServices.featureManager.getFeature(element.hi)
        : undefined;
    return object.visible && !standardPlanes.includes(feature?.uuid);
  }
  if (object.visible) return true;
  if (!includeHidden) return false;
  const entity = object.entityId === undefined ? undefined : entityManager.getEntity(object.entityId);
  return entity?.type !== EntityType.SKETCH;
}

const place = new Matrix4();
const box = new Box3();

function visitPlaces(object: Object3D, visit: Visit): void {
  const { geometry } = object as { geometry?: BufferGeometry };
  if (!geometry?.attributes?.position || 'isSprite' in object) return;
  // The centre of a gentle arc lies far away from it. All other points of a curve lie on lines that count.
  if (object.parent?.elementRef?.type === ElementType.POINTONCURVE) return;
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  const { boundingBox } = geometry;
  if (!boundingBox || boundingBox.isEmpty()) return;
  const visitAt = (place: Matrix4) => {
    box.copy(boundingBox).applyMatrix4(place);
    // A single object with an infinite or absurd place would make all others too small to see.
    if (isNear(box.min) && isNear(box.max)) visit(geometry, place, box);
  };
  if (!('instanceMatrix' in object)) {
    visitAt(object.matrixWorld);
    return;
  }
  const { count, instanceMatrix } = object as InstancedMesh;
  for (let i = 0; i < count; i++)
    visitAt(place.fromArray(instanceMatrix.array, i * 16).premultiply(object.matrixWorld));
}

const isNear = ({ x, y, z }: Vector3) => Math.abs(x) + Math.abs(y) + Math.abs(z) < farthest;
