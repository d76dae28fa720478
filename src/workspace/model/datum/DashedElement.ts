import { Group } from 'three';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ElementType, ViewState } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';

/** A dashed line of the datum geometry. Only a highlighted or selected one shows the copy over it. */
export abstract class DashedElement extends Element {
  override type: ElementType = ElementType.DATUMLINE;

  protected abstract makeCopies(): LineSegments2[];
  /** Gives the copies the look of a view state. */
  protected abstract show(state: ViewState): void;

  protected get copies(): LineSegments2[] {
    return (this.viewObj?.children ?? []) as LineSegments2[];
  }

  override getViewObj(): Group {
    const made = this.viewObj as Group | null;
    if (made) return made;
    const view = new Group().add(...this.makeCopies());
    this.viewObj = view;
    this.show(ViewState.Selected);
    return view;
  }

  override updateViewObj(state: ViewState): void {
    if (state === ViewState.Normal) return;
    this.getViewObj();
    this.show(state);
  }
}
