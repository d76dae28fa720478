/*
 * Shows a pickable point as a sprite inside a group, with a second group for its highlighted
 * state. Both are built from `params.position`, and `setPosition` keeps the two in step with it.
 * The material comes from `getSpriteMaterial`, which subclasses can override to change the look
 * without touching the build.
 */
import { Group, type Points, type PointsMaterial, Vector3 } from 'three';
import { ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { VertexMaterials } from '../../scene/materials/pointMaterials.ts';
import { Element } from '../../scene/registry/Element.ts';
import type { ElementParams } from '../../scene/types.ts';
import { sprite } from './points.ts';

export interface PointParams extends ElementParams {
  position: Vector3;
  /** How the solver marks it. */
  status?: number;
}

export const vertexMaterial = (key: Exclude<keyof typeof VertexMaterials, 'name'>): PointsMaterial =>
  materialStore.getMaterial('VertexMaterials', key);

/** A point that can be picked: a sprite of fixed size on the screen. */
export class PointElementBase extends Element {
  declare params: PointParams;
  /** Belongs to the sketch that is edited. To be set before the build. */
  work = false;

  /**
   * The default is evaluated for each call, so points made without params don't share a position.
   */
  constructor(params: PointParams = { position: new Vector3() }) {
    super(params);
  }

  override buildObject3d(): void {
    const group = new Group().add(sprite(this.getSpriteMaterial(ViewState.Normal), this.params.position));
    group.elementRef = this;
    group.updateMatrixWorld();
    this.display = group;
  }

  /** Moves the point where it shows. The vertices of a body don't move. */
  setPosition(position: Vector3): void {
    this.params.position.copy(position);
    for (const object of [this.display, this.viewObj]) {
      if (!object) continue;
      // The sprite is the group's first child, and `buildObject3d` and `getViewObj` both depend on
      // that. The world matrix is refreshed at once, so a pick before the next frame finds the
      // point at its new place.
      object.children[0]?.position.copy(position);
      object.updateMatrixWorld();
    }
  }

  /**
   * Neither `status` nor `work` is looked at here. The normal state and any state not listed share
   * the last case.
   */
  getSpriteMaterial(state: ViewState): PointsMaterial {
    switch (state) {
      case ViewState.Preview:
        return vertexMaterial('preview');
      case ViewState.RelatedHighlight:
        return vertexMaterial('relatedHighlight');
      case ViewState.Highlight:
        return vertexMaterial('highlight');
      case ViewState.Selected:
        return vertexMaterial('selected');
      case ViewState.RefHighlight:
        return vertexMaterial('refHighlight');
      case ViewState.RefSelected:
        return vertexMaterial('refSelected');
      default:
        return vertexMaterial('normal');
    }
  }

  /**
   * Starts in the selected look; `updateViewObj` replaces it at once when it is the one that asks.
   */
  override getViewObj(): Group {
    const made = this.viewObj as Group | null;
    if (made) return made;
    const copy = new Group().add(sprite(this.getSpriteMaterial(ViewState.Selected), this.params.position));
    copy.updateMatrixWorld();
    this.viewObj = copy;
    return copy;
  }

  override updateViewObj(state: ViewState): void {
    if (state === ViewState.Normal && !this.viewObj) return;
    const points = this.getViewObj().children[0] as Points | undefined;
    if (points) points.material = this.getSpriteMaterial(state);
  }

  /**
   * Stores the number alone; a sprite that is already built keeps its material.
   */
  setStatus(status: number): void {
    this.params.status = status;
  }

  setWorkMode(flag: boolean): void {
    this.work = flag;
  }
}
