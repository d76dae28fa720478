import { Group, LineSegments, type Material, Mesh, type MeshPhongMaterial } from 'three';
import { entityMaterialStore } from '../../scene/materials/entityMaterialStore.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { seeThroughOpacity } from '../Entity.ts';
import type { Instance } from './Instance.ts';

/** Shows an instance with all that sits in it, each object with a material that can be cut on its own. */
export class IsolatedCopy extends Group {
  override readonly isolate = true;
  override readonly noRenderMode = true;
  private readonly ownMaterials: Material[] = [];

  constructor(instance: Instance) {
    super();
    for (const shown of instance.subtree()) if (shown.visible) this.addPart(shown);
  }

  override dispose(): void {
    this.removeFromParent();
    for (const material of this.ownMaterials) material.dispose();
  }

  private addPart(instance: Instance): void {
    for (const drawn of (instance.protoRef?.obj3d.children ?? []) as (Mesh | LineSegments)[]) {
      const isLine = drawn instanceof LineSegments;
      const copy = isLine ? new LineSegments(drawn.geometry) : new Mesh(drawn.geometry);
      copy.material = this.ownMaterial(isLine ? lineLook(instance, drawn) : faceLook(instance, drawn));
      copy.renderOrder = drawn.renderOrder;
      instance.applyTransform(copy);
      this.add(copy);
    }
  }

  private ownMaterial(look: Material): Material {
    const own = look.clone();
    this.ownMaterials.push(own);
    return own;
  }
}

const lineLook = ({ transparent }: Instance, { material }: LineSegments): Material =>
  transparent ? materialStore.getMaterial('EdgeMaterials', 'seeThrough') : (material as Material);

function faceLook({ transparent, isOpaque }: Instance, { material }: Mesh): Material {
  const own = material as MeshPhongMaterial;
  if (!transparent && !isOpaque) return own;
  const opacity = transparent ? seeThroughOpacity : 1;
  return entityMaterialStore.tryGetMaterial(own.color.getHex(), opacity, own.map?.name);
}
