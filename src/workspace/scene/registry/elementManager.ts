import type { Object3D } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { ElementType } from '../enums.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { sceneEffects } from '../sceneEffects.ts';
import type { ElementId, EntityId, FeatureId } from '../types.ts';
import type { Element, ElementKeys, KeyWatcher } from './Element.ts';
import { ElementMap } from './ElementMap.ts';
import { KeyIndex } from './KeyIndex.ts';

const kindNames: Partial<Record<ElementType, string>> = {
  [ElementType.SKETCHREGION]: '草图区域',
  [ElementType.CURVE]: '线',
  [ElementType.DATUMPLANE]: '基准面',
  [ElementType.DATUMLINE]: '基准线',
  [ElementType.DATUMPOINT]: '基准点',
  [ElementType.FACE]: '面',
  [ElementType.EDGE]: '边线',
  [ElementType.VERTEX]: '顶点',
  [ElementType.POINT]: '点',
  [ElementType.SURFACE]: '平面',
};

/** The elements of the open part, with what a running command or feature edit shows beside them. */
export class ElementManager implements KeyWatcher {
  readonly elementMap = new ElementMap();
  private pickList: Object3D[] | null = null;

  previewElement: Element | null = null;
  middleElements: Element[] = [];
  /** The result of a feature edit. It hides registered elements of the same id until the edit ends. */
  readonly redoElementMap = new Map<ElementId, Element>();
  /** Datum planes: their size follows the zoom. */
  readonly attenuateSizeElements = new Map<ElementId, Element>();

  private list: Element[] | null = null;
  private lastOrder = 0;
  private readonly indexes = {
    hi: new KeyIndex('hi', this),
    entityId: new KeyIndex('entityId', this),
    topoId: new KeyIndex('topoId', this),
  };

  constructor() {
    eventBus.on('attenuateSize', camera => {
      for (const element of this.attenuateSizeElements.values()) {
        if (element.obj3d?.visible) element.attenuateSize(camera);
      }
      this.previewElement?.attenuateSize(camera);
    });
  }

  /** What a tap can hit. */
  get elementObj3dList(): Object3D[] {
    this.pickList ??= pickObjects(this.elementList);
    return this.pickList;
  }

  /** In order of registration. */
  get elementList(): readonly Element[] {
    this.list ??= this.elementMap.list();
    return this.list;
  }

  /** Does nothing if the id is taken. */
  addElement(element: Element): void {
    if (this.elementMap.get(element.id)) return;
    this.lastOrder += 1;
    element.order = this.lastOrder;
    this.enter(element);
    element.registered();
  }

  /** Leaves its display object with its entity. */
  removeElement(id: ElementId): void {
    const element = this.elementMap.get(id);
    if (!element) return;
    this.leave(element);
    this.elementMap.delete(id);
    element.dispose();
    eventBus.emit('elementRemoved', element);
  }

  existElement(id: ElementId): boolean {
    return this.elementMap.get(id) !== undefined;
  }

  getElement(id: ElementId): Element | undefined {
    const redone = this.redoElementMap.size > 0 ? this.redoElementMap.get(id) : undefined;
    return redone ?? this.elementMap.get(id);
  }

  /** Not called yet. */
  getElementByTopoId(topoId: string): Element | undefined {
    return this.indexes.topoId.get(topoId)[0];
  }

  getElementsByFeature(feature: { id: FeatureId } | null | undefined): Element[] {
    return feature ? this.indexes.hi.get(feature.id) : [];
  }

  getElementsByEntity(entityId: EntityId): Element[] {
    return this.indexes.entityId.get(entityId);
  }

  /** The user's word for the kind. */
  getElementType(type: ElementType): string {
    return kindNames[type] ?? '';
  }

  /** Replaces the registered element of the same id. An element that is shown only while a feature is edited replaces none. */
  changeElement(element: Element): void {
    const registered = this.elementMap.get(element.id);
    if (!registered || registered === element || this.redoElementMap.get(element.id) === element) return;
    this.leave(registered);
    element.order = registered.order;
    this.enter(element);
  }

  /** To be called when elements have come or gone, or are shown or hidden. */
  updateElementObj3dList(): void {
    this.pickList = null;
  }

  /** Lets taps reach an element that has got its display object later than the others. Not called yet. */
  addElementObj3dList(element: Element): void {
    if (element.obj3d && this.elementMap.get(element.id)) this.elementObj3dList.push(element.obj3d);
  }

  // ------------------------------------------- not called yet: for commands that make and remove elements themselves

  /** Removes only the first element of the entity. */
  removeElementByEntityId(entityId: EntityId): void {
    const [first] = this.getElementsByEntity(entityId);
    if (first) this.removeElement(first.id);
  }

  /** Adds to the list whatever is drawn of an object: the objects in it that have no children. */
  getElementAllObjects(object: Object3D, drawn: Object3D[]): void {
    if (object.children.length === 0) drawn.push(object);
    for (const child of object.children) this.getElementAllObjects(child, drawn);
  }

  // -------------------------------------------------------------- a running command

  setPreviewElement(element: Element): void {
    this.disposePreviewElement();
    this.previewElement = element;
    if (!element.obj3d) element.buildObject3d();
    if (!element.obj3d) return;
    sceneAccess?.entityGroup.add(element.obj3d);
    // The preview is cut too, so that the section stays open.
    sceneEffects.clippingManager.clippedObj(element.obj3d, undefined);
  }

  /** With what could be picked on the way to it. */
  disposePreviewElement(): void {
    if (this.previewElement) takeAway(this.previewElement);
    this.previewElement = null;
    this.removeMiddleElements();
  }

  addMiddleElement(element: Element): void {
    this.middleElements.push(element);
    if (element.obj3d) sceneAccess?.entityGroup.add(element.obj3d);
  }

  getMiddleElement(id: ElementId): Element | undefined {
    return this.middleElements.find(element => element.id === id);
  }

  get middleObj3dList(): Object3D[] {
    return pickObjects(this.middleElements);
  }

  removeMiddleElements(): void {
    for (const element of this.middleElements) takeAway(element);
    this.middleElements = [];
  }

  // -------------------------------------------------------------- a feature edit

  addRedoElement(element: Element | null | undefined): void {
    if (!element) return;
    this.redoElementMap.set(element.id, element);
    element.registered();
  }

  getRedoElement(id: ElementId): Element | undefined {
    return this.redoElementMap.get(id);
  }

  get tempObj3dList(): Object3D[] {
    return pickObjects([...this.redoElementMap.values()]);
  }

  disposeRedoElements(): void {
    const redone = [...this.redoElementMap.values()];
    this.redoElementMap.clear();
    for (const element of redone) {
      if (this.elementMap.get(element.id) === element) continue;
      element.dispose();
      eventBus.emit('elementRemoved', element);
    }
  }

  dispose(): void {
    const elements = [...this.elementList, ...this.redoElementMap.values(), ...this.middleElements];
    if (this.previewElement) elements.push(this.previewElement);
    for (const element of this.elementList) element.keyWatcher = null;
    for (const index of Object.values(this.indexes)) index.clear();
    this.elementMap.clear();
    this.redoElementMap.clear();
    this.attenuateSizeElements.clear();
    this.pickList = null;
    this.middleElements = [];
    this.previewElement = null;
    this.list = null;
    for (const element of elements) {
      try {
        takeAway(element);
      } catch (error) {
        console.error('An element could not be released', element.id, error);
      }
    }
  }

  keyChanged(element: Element, key: keyof ElementKeys, before: ElementKeys[typeof key]): void {
    this.indexes[key].delete(element, before);
    this.indexes[key].add(element);
  }

  private enter(element: Element): void {
    this.elementMap.set(element.id, element);
    this.list = null;
    if (element.type === ElementType.DATUMPLANE) this.attenuateSizeElements.set(element.id, element);
    const { hi, entityId, topoId } = this.indexes;
    hi.add(element);
    entityId.add(element);
    topoId.add(element);
    element.keyWatcher = this;
  }

  private leave(element: Element): void {
    this.list = null;
    this.attenuateSizeElements.delete(element.id);
    for (const key of indexed) this.indexes[key].delete(element, element[key]);
    element.keyWatcher = null;
  }
}

const indexed = ['hi', 'entityId', 'topoId'] as const;

function pickObjects(elements: readonly Element[]): Object3D[] {
  const objects = new Set<Object3D>();
  let last: Object3D | null = null;
  for (const element of elements) {
    const object = element.active ? element.pickObject : null;
    // The pieces of a body follow one another and have the same object.
    if (object && object !== last) objects.add(object);
    last = object;
  }
  return [...objects];
}

function takeAway(element: Element): void {
  if (element.display) sceneAccess?.entityGroup.remove(element.display);
  element.dispose();
}

export const elementManager = new ElementManager();
