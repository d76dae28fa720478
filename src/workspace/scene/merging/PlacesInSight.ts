import {
  type Frustum,
  InstancedBufferAttribute,
  type InstancedMesh,
  Matrix4,
  type Object3D,
  Sphere,
} from 'three';
import { isWholeIn } from './neighbours.ts';

/** For fewer places it is quicker to draw all than to look. */
const worthwhile = 64;

/** Lets the renderer draw a repeated part only where the camera sees it. */
export class PlacesInSight {
  private readonly objects: readonly InstancedMesh[];
  private readonly all: InstancedBufferAttribute;
  private readonly version: number;
  private readonly count: number;
  private readonly spheres: readonly Sphere[];
  private readonly seen: InstancedBufferAttribute;

  /** Undefined if it isn't worth it, or if the objects in the group don't stand at the same places. */
  static of(group: Object3D): PlacesInSight | undefined {
    const objects = group.children as InstancedMesh[];
    const [first] = objects;
    if (!first?.isInstancedMesh || first.count < worthwhile) return undefined;
    const areTogether = objects.every(({ instanceMatrix }) => instanceMatrix === first.instanceMatrix);
    return areTogether ? new PlacesInSight(objects, first) : undefined;
  }

  private constructor(objects: readonly InstancedMesh[], { instanceMatrix, count }: InstancedMesh) {
    this.objects = objects;
    this.all = instanceMatrix;
    this.version = instanceMatrix.version;
    this.count = count;
    this.seen = new InstancedBufferAttribute(new Float32Array(16 * count), 16);
    const part = new Sphere().makeEmpty();
    for (const { geometry } of objects)
      if (geometry.boundingBox) part.union(geometry.boundingBox.getBoundingSphere(new Sphere()));
    const place = new Matrix4();
    this.spheres = Array.from({ length: count }, (_, i) =>
      part.clone().applyMatrix4(place.fromArray(instanceMatrix.array, 16 * i)),
    );
  }

  /** True as long as the part stands where it stood. */
  get isUpToDate(): boolean {
    const [first] = this.objects;
    const { all, count, version } = this;
    return first?.instanceMatrix === all && first.count === count && all.version === version;
  }

  /** Until `showAll` the objects have only the places that the camera sees. */
  show(frustum: Frustum): void {
    const [first] = this.objects;
    if (!first?.boundingSphere || isWholeIn(frustum, first.boundingSphere)) return;
    const { all, seen, spheres } = this;
    let count = 0;
    for (let i = 0; i < spheres.length; i++) {
      if (!frustum.intersectsSphere(spheres[i] as Sphere)) continue;
      for (let at = 0; at < 16; at++) seen.array[16 * count + at] = all.array[16 * i + at] as number;
      count += 1;
    }
    seen.clearUpdateRanges();
    seen.addUpdateRange(0, 16 * count);
    seen.needsUpdate = true;
    this.give(seen, count);
  }

  showAll(): void {
    this.give(this.all, this.count);
  }

  /** The renderer frees the list that an object has at the moment. */
  dispose(): void {
    this.give(this.seen, 0);
    for (const object of this.objects) object.dispose();
    this.showAll();
  }

  private give(instanceMatrix: InstancedBufferAttribute, count: number): void {
    for (const object of this.objects) {
      object.instanceMatrix = instanceMatrix;
      object.count = count;
    }
  }
}
