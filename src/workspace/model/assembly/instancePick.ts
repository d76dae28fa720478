import { type Intersection, Matrix4, Object3D, Raycaster, Vector3 } from 'three';
import { BoxIndex } from '../../scene/picking/BoxIndex.ts';
import type { Instance } from './Instance.ts';

const toLocal = new Matrix4();
const local = new Raycaster();
const spot = new Vector3();
/** Hits faces, but no lines or points beside the ray. */
const direct = { ...local.params, Line: { threshold: 0 }, Points: { threshold: 0 } };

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

  /** To be called when some of them have moved or are hidden. */
  forget(): void {
    this.boxes = null;
  }

  /**
   * Hundreds of instances may lie under a finger if they are small. It means the one right under it or, if there is
   * none, the nearest.
   */
  override raycast(raycaster: Raycaster, hits: Intersection[]): void {
    const { Line, Points } = raycaster.params;
    const reach = Math.max(Line.threshold, Points.threshold);
    const before = hits.length;
    let beside: Instance | undefined;
    let least = Number.POSITIVE_INFINITY;
    this.boxes ??= this.indexInstances();
    this.boxes.along(raycaster.ray, reach, i => {
      const instance = this.shown[i];
      const box = instance?.protoRef?.box;
      if (!instance || !box) return;
      const isSmall = box.getSize(spot).length() < reach;
      testInstance(instance, raycaster, hits, isSmall ? direct : raycaster.params);
      if (!isSmall) return;
      box.getCenter(spot).applyMatrix4(instance.getMatrixWorld());
      const distance = raycaster.ray.distanceSqToPoint(spot);
      if (distance < least) [beside, least] = [instance, distance];
    });
    if (beside && hits.length === before) testInstance(beside, raycaster, hits);
  }

  private indexInstances(): BoxIndex {
    this.shown = this.instances.filter(({ visible, protoRef }) => visible && protoRef);
    return new BoxIndex(this.shown.length, (i, box) => {
      const instance = this.shown[i];
      if (instance?.protoRef) box.copy(instance.protoRef.box).applyMatrix4(instance.getMatrixWorld());
    });
  }
}

function testInstance(
  instance: Instance,
  { ray, near, far, camera, params: ownParams }: Raycaster,
  hits: Intersection[],
  params = ownParams,
): void {
  const world = instance.getMatrixWorld();
  local.ray.copy(ray).applyMatrix4(toLocal.copy(world).invert());
  Object.assign(local, { near, far, camera, params });
  const found: Intersection[] = [];
  instance.protoRef?.raycast(local, found);
  const copies = new Map<Object3D, Object3D>();
  for (const hit of found) {
    const copy = copies.get(hit.object) ?? placed(hit.object, instance);
    copies.set(hit.object, copy);
    hit.object = copy;
    hit.point.applyMatrix4(world);
    hits.push(hit);
  }
}

/** A stand-in for the object that was hit, at its place in the world. The part's own object doesn't move. */
function placed(object: Object3D, instance: Instance): Object3D {
  const copy = object.clone(false);
  copy.parent = object.parent;
  copy.instanceRef = instance;
  copy.matrixWorld.multiplyMatrices(instance.getMatrixWorld(), object.matrixWorld);
  return copy;
}

export const instancePick = new InstancePick();
