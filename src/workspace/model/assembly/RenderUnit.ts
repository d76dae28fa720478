import {
  Group,
  InstancedBufferAttribute,
  InstancedMesh,
  LineSegments,
  type Material,
  type Mesh,
  Sphere,
} from 'three';
import { scene } from '../../scene/currentScene.ts';
import { RenderMode } from '../../scene/enums.ts';
import { InstancedLineSegments } from '../../scene/merging/InstancedLineSegments.ts';
import { boxAround } from '../../scene/merging/joinRepeated.ts';
import { releaseGeometries } from '../../scene/registry/Element.ts';
import { sceneEffects } from '../../scene/sceneEffects.ts';
import type { Instance } from './Instance.ts';
import type { Proto } from './Proto.ts';

type Instanced = InstancedMesh | InstancedLineSegments;

/** Draws all instances of a part with as many objects as the part itself takes. */
export class RenderUnit {
  readonly proto: Proto;
  readonly obj3d = new Group();
  private readonly objects: readonly Instanced[];
  private matrices = new InstancedBufferAttribute(new Float32Array(), 16);

  constructor(proto: Proto) {
    this.proto = proto;
    this.objects = (proto.obj3d.children as (Mesh | LineSegments)[]).map(instanced);
    if (this.objects.length > 0) this.obj3d.add(...this.objects);
    if (scene && scene.renderMode !== RenderMode.Shaded)
      sceneEffects.applyRenderMode(scene.renderMode, [this.obj3d]);
    scene?.entityGroup.add(this.obj3d);
  }

  /** Draws just these instances, where they are now. */
  show(instances: readonly Instance[]): void {
    this.makeRoom(instances.length);
    const { matrices } = this;
    const places = instances.map(instance => instance.getMatrixWorld());
    for (const [slot, place] of places.entries()) place.toArray(matrices.array, 16 * slot);
    const box = boxAround(this.proto.box, places);
    matrices.needsUpdate = true;
    // The sphere holds all placements. With one for the part alone, all of them would disappear together with the
    // first.
    const sphere = box.getBoundingSphere(new Sphere());
    for (const object of this.objects)
      Object.assign(object, {
        instanceMatrix: matrices,
        count: instances.length,
        boundingBox: box,
        boundingSphere: sphere,
      });
  }

  dispose(): void {
    this.obj3d.removeFromParent();
    releaseGeometries(this.obj3d);
    for (const object of this.objects) object.dispose();
  }

  /** All objects share one list of matrices. It grows by steps. */
  private makeRoom(count: number): void {
    if (this.matrices.count >= count) return;
    for (const object of this.objects) object.dispose();
    this.matrices = new InstancedBufferAttribute(new Float32Array(16 * Math.ceil(1.25 * count)), 16);
  }
}

function instanced(drawn: Mesh | LineSegments): Instanced {
  const { geometry, renderOrder, noRenderMode } = drawn;
  const material = drawn.material as Material;
  const object =
    drawn instanceof LineSegments
      ? new InstancedLineSegments(geometry, material, 0)
      : new InstancedMesh(geometry, material, 0);
  return Object.assign(object, { renderOrder, noRenderMode, material0: material });
}
