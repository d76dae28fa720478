import type { Object3D } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { ViewState } from '../enums.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { sceneEffects } from '../sceneEffects.ts';
import type { ElementId, ElementView, Instance } from '../types.ts';
import { isCut } from './Element.ts';

interface Highlight {
  element: ElementView;
  instance?: Instance;
  /** Where its view copy was before. The copy of a selected element returns there. */
  home: Object3D | null;
}

/** What panels and tools point out without selecting it. */
export class ViewEffectManager {
  private readonly elements = new Map<ElementId, Highlight>();
  private readonly instanceElements = new Map<string, Highlight>();

  constructor() {
    const forget = (element: ElementView) => {
      if (this.elements.get(element.id)?.element === element) this.removeHighlightElementById(element.id);
    };
    eventBus.on('elementRemoved', forget);
    eventBus.on('elementHidden', forget);
  }

  /** Not called yet. */
  get highlightElements(): ElementView[] {
    return [...this.elements.values()].map(({ element }) => element);
  }

  get highlightInstanceElements(): { element: ElementView; instance?: Instance }[] {
    return [...this.instanceElements.values()].map(({ element, instance }) => ({ element, instance }));
  }

  addHighlightElement(element: ElementView | null | undefined): void {
    if (!element || this.elements.has(element.id)) return;
    element.setViewState(ViewState.Highlight);
    this.elements.set(element.id, { element, home: element.viewObj?.parent ?? null });
    if (!element.viewObj) return;
    sceneAccess?.addHighlight(element.viewObj);
  }

  /** There is only one copy. An element that is highlighted at two instances shows at the later one. */
  addHighlightInstanceElement(element: ElementView | null | undefined, instance?: Instance | null): void {
    if (!element) return;
    if (!instance) {
      this.addHighlightElement(element);
      return;
    }
    const pair = `${instance.id} ${element.id}`;
    if (this.instanceElements.has(pair)) return;
    if (!element.obj3d) element.buildObject3d();
    element.setViewState(ViewState.Highlight);
    this.instanceElements.set(pair, { element, instance, home: null });
    if (!element.viewObj) return;
    instance.applyTransform(element.viewObj);
    if (isCut(element)) sceneEffects.clippingManager.clippedInsObj(element.viewObj, instance);
    sceneAccess?.addHighlight(element.viewObj);
  }

  /** Moves highlights at instances along with them, and ends those that they no longer show. */
  followInstances(): void {
    for (const [pair, highlight] of this.instanceElements) {
      const { element, instance } = highlight;
      if (instance?.visible && instance.protoRef?.elementMap.get(element.id) === element)
        instance.applyTransform(element.viewObj);
      else {
        this.instanceElements.delete(pair);
        endHighlight(highlight);
      }
    }
  }

  /** Shows geometry that belongs to what a sketch tool works on, until the highlights are cleared. Not called yet. */
  addRelatedHighlight(element: ElementView): void {
    if (element.viewObj) sceneAccess?.addHighlight(element.viewObj);
  }

  /** Not called yet. */
  removeHighlightElement(element: ElementView): number {
    return this.removeHighlightElementById(element.id);
  }

  /** Gives the place that it had among the highlighted elements, -1 for none. */
  removeHighlightElementById(id: ElementId): number {
    const place = [...this.elements.keys()].indexOf(id);
    const highlight = this.elements.get(id);
    if (highlight) {
      this.elements.delete(id);
      endHighlight(highlight);
    }
    return place;
  }

  /** Tells whether anything was highlighted. */
  clearHighlights(): boolean {
    const ended = [...this.elements.values(), ...this.instanceElements.values()];
    this.elements.clear();
    this.instanceElements.clear();
    for (const highlight of ended) endHighlight(highlight);
    // Every tap and every turn of the camera clears the highlights. Mostly there are none, and nothing is drawn.
    if (sceneAccess?.clearHighlights() || ended.length > 0) sceneAccess?.render();
    return ended.length > 0;
  }

  dispose(): void {
    this.clearHighlights();
  }
}

function endHighlight({ element, home }: Highlight): void {
  element.clearViewState(ViewState.Highlight);
  if (!element.viewObj) return;
  sceneAccess?.removeHighlight(element.viewObj);
  if (home && element.viewStates.has(ViewState.Selected)) home.add(element.viewObj);
}

export const viewEffectManager = new ViewEffectManager();
