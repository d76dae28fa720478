import { Group, LineSegments, type Material, Mesh, type MeshPhongMaterial } from 'three';
import { entityMaterialStore } from '../../scene/materials/entityMaterialStore.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { joinRepeated, releaseInstanced } from '../../scene/merging/joinRepeated.ts';
import { seeThroughOpacity } from '../entities/Entity.ts';
import type { Instance } from './Instance.ts';

/** Shows an instance with what is drawn apart together with it. */
export class IsolatedCopy extends Group {
  override readonly isolate = true;
  override readonly noRenderMode = true;

  constructor(instance: Instance) {
    super();
    const { isolatedRoot } = instance;
    const shown = [...instance.subtree()].filter(
      inside => inside.visible && inside.isolatedRoot === isolatedRoot,
    );
    for (const object of joinRepeated(shown.flatMap(copiesOf))) this.add(object);
  }

  override dispose(): void {
    this.removeFromParent();
    releaseInstanced(this.children);
  }
}

const copiesOf = (instance: Instance): (Mesh | LineSegments)[] =>
  ((instance.protoRef?.obj3d.children ?? []) as (Mesh | LineSegments)[]).map(drawn => {
    const copy =
      drawn instanceof LineSegments
        ? new LineSegments(drawn.geometry, lineLook(instance, drawn))
        : new Mesh(drawn.geometry, faceLook(instance, drawn));
    copy.renderOrder = drawn.renderOrder;
    instance.applyTransform(copy);
    return copy;
  });

const lineLook = ({ transparent }: Instance, { material }: LineSegments): Material =>
  transparent ? materialStore.getMaterial('EdgeMaterials', 'seeThrough') : (material as Material);

function faceLook({ transparent, isOpaque }: Instance, { material }: Mesh): Material {
  const own = material as MeshPhongMaterial;
  if (!transparent && !isOpaque) return own;
  const opacity = transparent ? seeThroughOpacity : 1;
  return entityMaterialStore.tryGetMaterial(own.color.getHex(), opacity, own.map?.name);
}
