import { Box3, type BufferGeometry, type InstancedMesh, Matrix4, type Object3D, Vector3 } from 'three';
import { ElementType, EntityType } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { scene } from '../sceneAccess.ts';
import { Element } from './Element.ts';
import { entityManager } from './entityManager.ts';

const originEntityId = 0;
const standardPlanes: readonly (string | null | undefined)[] = ['XY', 'YZ', 'XZ'];
const standardAxes: readonly unknown[] = ['X', 'Y', 'Z'];

/** Shared by all empty scenes, so it is never changed in place. */
const defaultBox = new Box3(new Vector3(-100, -100, -100), new Vector3(100, 100, 100));

/** The box around what the scene shows. The camera's fit and the sizes of handles and icons follow from it. */
export class SceneBox {
  bbox = defaultBox;

  calcSceneBoundingBox(includeHidden = false): Box3 {
    const box = new Box3();
    for (const child of scene?.entityGroup.children ?? []) {
      if (!counts(child, includeHidden)) continue;
      child.updateWorldMatrix(true, true);
      child.traverse(object => {
        if (object.children.length === 0) growBy(box, object);
      });
    }
    // A new sketch in an empty part shows its origin and nothing else. What is drawn there is no smaller than elsewhere.
    if (box.min.equals(box.max)) box.expandByScalar(100);
    this.bbox = box.isEmpty() ? defaultBox : box;
    return this.getBoundBox();
  }

  /** Holds the origin while the origin point is shown. */
  getBoundBox(): Box3 {
    const box = this.bbox.clone();
    if (entityManager.getEntity(originEntityId)?.visible) box.expandByPoint(new Vector3());
    return box;
  }

  /** The diagonal. */
  getBoundBoxSize(): number {
    return this.bbox.min.distanceTo(this.bbox.max);
  }

  getSceneMaxSize(): number {
    return 2 * Math.max(this.bbox.max.length(), this.bbox.min.length());
  }

  dispose(): void {
    this.bbox = defaultBox;
  }
}

function counts(object: Object3D, includeHidden: boolean): boolean {
  // They are as long as the standard planes, which don't count either.
  if (standardAxes.includes(object.entityId)) return false;
  const element = object.children[0]?.elementRef;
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

const part = new Box3();
const place = new Matrix4();

function growBy(box: Box3, object: Object3D): void {
  const { geometry } = object as { geometry?: BufferGeometry };
  if (!geometry?.attributes?.position || 'isSprite' in object) return;
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  if (!geometry.boundingBox || geometry.boundingBox.isEmpty()) return;

  if ('instanceMatrix' in object) {
    const instanced = object as InstancedMesh;
    for (let i = 0; i < instanced.count; i++) {
      place.fromArray(instanced.instanceMatrix.array, i * 16).premultiply(object.matrixWorld);
      unite(box, part.copy(geometry.boundingBox).applyMatrix4(place));
    }
  } else {
    unite(box, part.copy(geometry.boundingBox).applyMatrix4(object.matrixWorld));
  }
}

/** One object without a place would make the whole scene's box useless. */
function unite(box: Box3, { min, max }: Box3): void {
  if (Number.isFinite(min.x + min.y + min.z + max.x + max.y + max.z))
    box.expandByPoint(min).expandByPoint(max);
}

export const SceneBoundingBox = new SceneBox();
