import { type Camera, MathUtils, type Object3D, OrthographicCamera, type Sprite } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { ElementType, ViewState } from '../enums.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { sceneEffects } from '../sceneEffects.ts';
import type { ElementId, ElementView, Instance, RayHit, SelectedInstanceElement } from '../types.ts';
import { Element, isCut } from './Element.ts';
import { elementManager } from './elementManager.ts';
import { atEndOfStep, inOneStep } from './oneStep.ts';
import { SharedLooks } from './SharedLooks.ts';
import { SceneBoundingBox } from './sceneBoundingBox.ts';
import { sketchManager } from './sketchManager.ts';
import { viewEffectManager } from './viewEffectManager.ts';

/**
 * What the user has picked: elements of the open part, and elements of a part definition at an instance of it.
 * Each change tells `selectElementsChanged`; many changes `inOneStep` tell it once.
 */
export class SelectionManager {
  private elements: Element[] = [];
  private readonly byId = new Map<ElementId, Element>();
  private readonly instanceElements = new Map<string, SelectedInstanceElement & { protoId?: string }>();
  private readonly vanished = new Set<ElementView>();
  private readonly sharedLooks = new SharedLooks<ElementId>();
  private readonly sharedInstanceLooks = new SharedLooks<string>();
  private tell = tellChange;

  constructor() {
    const follow = (element: ElementView) => {
      if (this.elements.length === 0) return;
      this.vanished.add(element);
      atEndOfStep(this.followModel);
    };
    eventBus.on('elementRemoved', follow);
    eventBus.on('elementHidden', follow);
  }

  /** In the order of selection. */
  get selectedElements(): readonly Element[] {
    return this.elements;
  }

  get selectedInstanceElements(): readonly SelectedInstanceElement[] {
    return [...this.instanceElements.values()];
  }

  /** Selects these and nothing else. */
  addDragSelectElements(elements: readonly Element[]): void {
    this.clearSelection();
    for (const element of elements) {
      showSelected(element);
      this.byId.set(element.id, element);
    }
    this.elements = [...elements];
    atEndOfStep(tellChange);
  }

  addSelectElement(element: unknown, keep = false): void {
    if (!(element instanceof Element) || this.byId.has(element.id)) return;
    if (!keep) this.clearSelection();
    showSelected(element);
    element.selected = true;
    this.elements.push(element);
    this.byId.set(element.id, element);
    // Elements of the edited sketch share their ids with the finished sketch that the model still shows.
    if (sketchManager.getElementById(element.id) !== element) elementManager.changeElement(element);
    atEndOfStep(tellChange);
  }

  /** Adds what isn't selected yet, and lets go of what is. A curve may be selected by a point on it. */
  toggleSelectElement(element: ElementView | undefined): void {
    const own = this.elements.filter(other => Element.findElementRefofElement(other).id === element?.id);
    for (const part of own) this.removeSelectElement(part);
    if (own.length === 0) this.addSelectElement(element, true);
  }

  addMultipleSelectElements(elements: Iterable<unknown>): void {
    for (const element of elements) this.addSelectElement(element, true);
  }

  /**
   * Selects all these. A single look shows them as selected. When the model has changed the body, `selectAgain` is called
   * to do the same with what it is then.
   */
  addSelectBody(elements: readonly Element[], look: Object3D, selectAgain: () => void): void {
    const added = elements.filter(({ id }) => !this.byId.has(id));
    if (added.length === 0) return;
    for (const element of added) {
      element.selected = true;
      bearSelected(element);
      this.byId.set(element.id, element);
    }
    this.elements = [...this.elements, ...added];
    this.sharedLooks.add(
      look,
      added.map(({ id }) => id),
      selectAgain,
    );
    sceneEffects.clippingManager.clippedObj(look, added[0]?.entityId);
    atEndOfStep(this.tell);
  }

  removeSelectElement(element: unknown): void {
    if (element instanceof Element) this.removeSelectElementById(element.id);
  }

  removeSelectElementById(id: ElementId): void {
    const element = this.byId.get(id);
    if (!element) return;
    showDeselected(element);
    this.forget([element]);
    atEndOfStep(tellChange);
  }

  removeMultipleElements(elements: readonly Element[]): void {
    for (const element of elements) dropLook(element);
    this.forget(elements);
    atEndOfStep(this.tell);
  }

  /** Replaces the object of a selected piece. For the user the selection stays as it is. */
  editSelectElement(before: Element | null | undefined, after: Element | null | undefined): void {
    if (!before || !after) return;
    const selected = this.byId.get(before.id);
    if (!selected) return;
    dropLook(selected);
    showSelected(after);
    after.selected = true;
    this.byId.delete(before.id);
    this.byId.set(after.id, after);
    this.elements = this.elements.map(element => (element === selected ? after : element));
  }

  addSelectInstanceElement(
    element: ElementView,
    instance: Instance,
    intersect: RayHit | null,
    toggle = false,
  ): void {
    const pair = pairId(element.id, instance.id);
    if (this.instanceElements.has(pair)) {
      if (toggle) this.removeSelectInstanceElement(element.id, instance.id);
      return;
    }
    if (!element.obj3d) element.buildObject3d();
    element.setViewState(ViewState.Selected);
    element.updateViewObj(ViewState.Selected);
    const obj = element.copyView();
    if (!obj) return;
    instance.applyTransform(obj);
    if (isCut(element)) sceneEffects.clippingManager.clippedInsObj(obj, instance);
    sceneAccess?.addSelect(obj);
    this.instanceElements.set(pair, { instance, element, intersect, obj, protoId: instance.protoRef?.id });
    atEndOfStep(this.tell);
  }

  /** The same for elements of an instance, with a look in the part's own coordinates. */
  addSelectInstance(
    instance: Instance,
    elements: Iterable<ElementView>,
    look: Object3D,
    selectAgain: () => void,
  ): void {
    const added: string[] = [];
    for (const element of elements) {
      const pair = pairId(element.id, instance.id);
      if (this.instanceElements.has(pair)) continue;
      bearSelected(element);
      const protoId = instance.protoRef?.id;
      this.instanceElements.set(pair, { instance, element, intersect: null, obj: look, protoId });
      added.push(pair);
    }
    if (added.length === 0) return;
    instance.applyTransform(look);
    this.sharedInstanceLooks.add(look, added, selectAgain);
    sceneEffects.clippingManager.clippedInsObj(look, instance);
    atEndOfStep(this.tell);
  }

  /** Whoever touches a body or an instance that he has selected as a whole means the touched piece alone. */
  leaveWholes({ entityId }: ElementView, instance: Instance | null): void {
    const isTouched = (pair: string) => this.instanceElements.get(pair)?.instance === instance;
    this.removeInstanceElements(this.sharedInstanceLooks.idsIf(isTouched));
    const ids = this.sharedLooks.idsIf(id => this.byId.get(id)?.entityId === entityId);
    if (ids.size > 0) this.removeMultipleElements(this.elements.filter(({ id }) => ids.has(id)));
  }

  removeSelectInstanceElement(elementId: ElementId, instanceId: string): void {
    this.removeInstanceElements(new Set([pairId(elementId, instanceId)]));
  }

  /** Deselects everything at these instances. */
  removeSelectInstances(instances: Iterable<Instance>): void {
    const gone = new Set(instances);
    const pairs = [...this.instanceElements].filter(([, { instance }]) => gone.has(instance));
    this.removeInstanceElements(new Set(pairs.map(([pair]) => pair)));
  }

  private removeInstanceElements(pairs: ReadonlySet<string>): void {
    let isChanged = false;
    for (const pair of pairs) {
      const selected = this.instanceElements.get(pair);
      if (!selected) continue;
      sceneAccess?.removeSelect(selected.obj);
      selected.element.clearViewStates();
      this.instanceElements.delete(pair);
      isChanged = true;
    }
    if (!isChanged) return;
    for (const pair of this.sharedInstanceLooks.breakUp(pairs)) {
      const left = this.instanceElements.get(pair);
      this.instanceElements.delete(pair);
      if (left) this.addSelectInstanceElement(left.element, left.instance, left.intersect);
    }
    atEndOfStep(this.tell);
  }

  /** Moves what is selected at instances along with them, and deselects what they no longer show. */
  followInstances(): void {
    const moved = new Set<Object3D>();
    const gone = new Map<string, SelectedInstanceElement & { present?: ElementView }>();
    for (const [pair, selected] of this.instanceElements) {
      const { instance, element, obj, protoId } = selected;
      const shown = instance.visible && instance.protoRef?.id === protoId ? instance.protoRef : null;
      const present = shown?.elementMap.get(element.id);
      if (present !== element) gone.set(pair, { ...selected, present });
      else if (!moved.has(obj)) instance.applyTransform(obj);
      moved.add(obj);
    }
    const wholes = this.sharedInstanceLooks.takeOut(new Set(gone.keys()));
    const shared = new Set(wholes.flatMap(({ ids }) => [...ids]));
    this.follow(() => {
      this.removeInstanceElements(new Set([...gone.keys(), ...shared]));
      for (const { ids, selectAgain } of wholes)
        if ([...ids].some(pair => !gone.has(pair) || gone.get(pair)?.present)) selectAgain();
      for (const [pair, { instance, present, intersect }] of gone)
        if (present && !shared.has(pair)) this.addSelectInstanceElement(present, instance, intersect);
    });
  }

  clearSelections(): void {
    this.clearSelection();
    atEndOfStep(tellChange);
  }

  /** Clears highlights too, and tells no listener. */
  clearSelection(): void {
    viewEffectManager.clearHighlights();
    for (const element of this.elements) showDeselected(element);
    for (const { element } of this.instanceElements.values()) element.clearViewStates();
    this.elements = [];
    this.byId.clear();
    this.instanceElements.clear();
    this.sharedLooks.clear();
    this.sharedInstanceLooks.clear();
    sceneAccess?.clearSelects();
  }

  /** Keeps point sprites of the select group at a constant size on the screen. */
  attenuateSize(camera: Camera, object: Object3D): void {
    const size =
      camera instanceof OrthographicCamera
        ? MathUtils.clamp(6 / camera.zoom, 0, SceneBoundingBox.getBoundBoxSize())
        : 1;
    for (const sprite of [object, ...object.children].filter(isSprite)) {
      sprite.scale.setScalar(sprite.material.name === 'point' ? size * 1.1 : size);
    }
    object.updateMatrixWorld();
  }

  dispose(): void {
    this.clearSelection();
    this.vanished.clear();
  }

  private forget(elements: readonly Element[]): void {
    const ids = new Set(elements.map(element => element.id));
    for (const id of ids) this.byId.delete(id);
    this.elements = this.elements.filter(element => !ids.has(element.id));
    this.breakUpLooks(ids);
  }

  private breakUpLooks(gone: ReadonlySet<ElementId>): void {
    for (const id of this.sharedLooks.breakUp(gone)) {
      const element = this.byId.get(id);
      element?.clearViewStates();
      if (element) showSelected(element);
    }
  }

  /** A selected element that was dropped or hidden leaves the selection; one that was rebuilt stays selected. */
  private readonly followModel = () => {
    const gone = this.elements.filter(element => {
      const owner = ownerOf(element);
      return this.vanished.has(element) || (owner && this.vanished.has(owner));
    });
    this.vanished.clear();
    const wholes = this.sharedLooks.takeOut(new Set(gone.map(({ id }) => id)));
    const shared = new Set(wholes.flatMap(({ ids }) => [...ids]));
    const dropped = gone.filter(element => {
      const rebuilt = rebuiltOf(element);
      if (!rebuilt?.active) return true;
      if (!shared.has(element.id)) this.editSelectElement(element, rebuilt);
      return false;
    });
    if (dropped.length + wholes.length === 0) return;
    this.follow(() => {
      this.removeMultipleElements([...dropped, ...this.elements.filter(({ id }) => shared.has(id))]);
      for (const { ids, selectAgain } of wholes)
        if ([...ids].some(id => elementManager.getElement(id)?.active)) selectAgain();
    });
  };

  /** For what happens to the selection because of the model, and not because the user chooses something. */
  private follow(work: () => void): void {
    this.tell = tellFollowing;
    try {
      inOneStep(work);
    } finally {
      this.tell = tellChange;
    }
  }
}

const tellChange = () => eventBus.emit('selectElementsChanged');
const tellFollowing = () => eventBus.emit('selectElementsChanged', true);

const pairId = (elementId: ElementId, instanceId: string) => `${instanceId} ${elementId}`;

/** What goes with another element: a point with its curve, a corner with its datum plane. */
const ownerOf = ({ elementRef, datumPlaneRef }: Element & { datumPlaneRef?: Element }) =>
  elementRef ?? datumPlaneRef;

/** What the model has in its place now. A point on a curve isn't registered itself, but comes anew with the curve. */
function rebuiltOf({ id, elementRef }: Element): Element | null | undefined {
  const registered = elementManager.getElement(id);
  if (registered || !elementRef) return registered;
  const curve: Curve | null | undefined = elementManager.getElement(elementRef.id);
  return curve?.active ? curve.curvePoints?.find(point => point.id === id) : undefined;
}

type Curve = Element & { curvePoints?: readonly Element[] };

const isSprite = (object: Object3D): object is Sprite => 'isSprite' in object;

/** Marks the element as selected without the look that this would give it. */
function bearSelected(element: ElementView): void {
  element.viewStates.add(ViewState.Selected);
  element.viewState = element.computeViewState();
}

function showSelected(element: Element): void {
  element.setViewState(ViewState.Selected);
  if (element.viewObj) sceneAccess?.addSelect(element.viewObj);
}

function showDeselected(element: Element): void {
  dropLook(element);
  if (element.type !== ElementType.CONSTRAINT) return;
  for (const related of element.getRefElements()) dropLook(related);
}

function dropLook(element: ElementView): void {
  if (element.viewObj) sceneAccess?.removeSelect(element.viewObj);
  element.clearViewStates();
  element.selected = false;
}

export const selectionManager = new SelectionManager();
