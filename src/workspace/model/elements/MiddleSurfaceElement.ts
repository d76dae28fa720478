import type { Material, Object3D } from 'three';
import { Colors, setColor } from '../../scene/colors.ts';
import { ElementType } from '../../scene/enums.ts';
import { PreviewElement } from './PreviewElement.ts';

type Drawn = Object3D & { material?: Material };

/** A surface that a running command proposes. */
export class MiddleSurfaceElement extends PreviewElement {
  override type: ElementType = ElementType.SURFACE;
  /** Its place among the surfaces that the command made. */
  index = 0;
  private readonly highlightMaterials: Material[] = [];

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
