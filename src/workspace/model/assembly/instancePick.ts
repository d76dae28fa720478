import { type Intersection, Matrix4, Object3D, Raycaster } from 'three';
import { BoxIndex } from '../../scene/picking/BoxIndex.ts';
import type { Instance } from './Instance.ts';

const toLocal = new Matrix4();
const local = new Raycaster();

/**
 * Stands in pick lists for all instances. A ray that passes an instance is moved into the coordinates of its part, so
 * all instances share what the part keeps for picking.
 */
export class InstancePick extends Object3D {
  private instances: readonly Instance[] = [];
  private shown: readonly Instance[] = [];
  private boxes: BoxIndex | null = null;

  show(instances: readonly Instance[]): void {
    this.instances = instances;
    this.forget();
  }

  /** Some of them are elsewhere or hidden now. */
  forget(): void {
    this.boxes = null;
  }

  override raycast(raycaster: Raycaster, hits: Intersection[]): void {
    const { Line, Points } = raycaster.params;
    this.boxes ??= this.indexInstances();
    this.boxes.along(raycaster.ray, Math.max(Line.threshold, Points.threshold), i => {
      const instance = this.shown[i];
      if (instance) testInstance(instance, raycaster, hits);
    });
  }

  private indexInstances(): BoxIndex {
    this.shown = this.instances.filter(({ visible, protoRef }) => visible && protoRef);
    return new BoxIndex(this.shown.length, (i, box) => {
      const instance = this.shown[i];
      if (instance?.protoRef) box.copy(instance.protoRef.box).applyMatrix4(instance.getMatrixWorld());
    });
  }
}

function testInstance(instance: Instance, raycaster: Raycaster, hits: Intersection[]): void {
  const world = instance.getMatrixWorld();
  const { ray, near, far, camera, params } = raycaster;
  local.ray.copy(ray).applyMatrix4(toLocal.copy(world).invert());
  Object.assign(local, { near, far, camera, params });
  const found: Intersection[] = [];
  instance.protoRef?.raycast(local, found);
  for (const hit of found) {
    hit.point.applyMatrix4(world);
    hits.push({ ...hit, object: placed(hit.object, instance) });
  }
}

/** What was hit, as it stands in the world: the part's own object stays where it is. */
function placed(object: Object3D, instance: Instance): Object3D {
  const copy = object.clone(false);
  copy.parent = object.parent;
  copy.instanceRef = instance;
  copy.matrixWorld.multiplyMatrices(instance.getMatrixWorld(), object.matrixWorld);
  return copy;
}

export const instancePick = new InstancePick();
