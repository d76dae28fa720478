import type { Material, Object3D } from 'three';
import type { Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { Colors, setColor } from '../../scene/colors.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, type RenderMode } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';

type Drawn = Object3D & { material?: Material };

/** A surface that a running command proposes. */
export class MiddleSurfaceElement extends Element {
  override type: ElementType = ElementType.SURFACE;
  /** Its place among the surfaces that the command made. */
  index = 0;
  private readonly highlightMaterials: Material[] = [];

  override buildObject3d(record?: unknown, renderMode: RenderMode | undefined = scene?.renderMode): void {
    super.buildObject3d(record ? [record as Node<'PreviewDataMessage'>] : [], renderMode);
  }

  /** In the colour of a highlight, whatever the state. */
  override getViewObj(): Object3D | null {
    if (this.viewObj) return this.viewObj;
    this.viewObj = this.obj3d?.children[0]?.clone() ?? null;
    this.viewObj?.traverse((object: Drawn) => {
      if (!object.material) return;
      object.material = object.material.clone();
      setColor(object.material as Material & { color: never }, Colors.GENERAL.HIGHLIGHT);
      this.highlightMaterials.push(object.material);
    });
    return this.viewObj;
  }

  override updateViewObj(): void {
    this.getViewObj();
  }

  override dispose(): void {
    super.dispose();
    for (const material of this.highlightMaterials.splice(0)) material.dispose();
  }
}
