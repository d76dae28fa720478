import type { Object3D, OrthographicCamera } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import type { Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, type RenderMode, ViewState } from '../enums.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { sceneEffects } from '../sceneEffects.ts';
import type { ElementId, ElementParams, ElementView, Entity, EntityId, FeatureId } from '../types.ts';

/** What elements are looked up by besides their id. The topology sets these after they were registered. */
export interface ElementKeys {
  hi?: FeatureId;
  entityId?: EntityId;
  topoId?: string;
}

/** A registry that keeps its indexes in step with the keys of its elements. */
export interface KeyWatcher {
  keyChanged(element: Element, key: keyof ElementKeys, before: ElementKeys[keyof ElementKeys]): void;
}

const noRelations: readonly [] = [];

/** A pickable piece of the model on screen. The kinds are subclasses; one of an unknown kind is a plain one. */
export class Element implements ElementView {
  id: ElementId = '';
  type: ElementType = ElementType.UNKNOWN;
  /** What the user has chosen, even while something else hides it. */
  declare visible: boolean;
  /** An inactive element is hidden and can't be picked. */
  declare active: boolean;
  params: ElementParams;

  /**
   * A face, edge or vertex: drawn and picked with its body. Large models have hundreds of thousands of them, so they
   * build a display object of their own only when somebody asks for it.
   */
  piece = false;
  /** The display object if it is built already. */
  declare display: Object3D | null;
  declare viewObj: Object3D | null;
  declare viewState: ViewState;

  /** An edge's vertices; a face's loops, each a list of its edges. An id that the kernel never sent leaves null. */
  topoRelations: readonly (Element | null | readonly (Element | null)[])[] = noRelations;

  entityRef?: Entity;

  // Only declared, because most elements never have it and there are hundreds of thousands.
  declare selected?: boolean;
  /** A point on a curve names the curve here. */
  declare elementRef?: Element;
  declare private states?: Set<ViewState>;

  private ownHi?: FeatureId;
  private ownEntityId?: EntityId;
  declare private ownTopoId?: string;
  /** Its place among the registered elements. */
  order = 0;
  /** Set while the element is registered. */
  keyWatcher: KeyWatcher | null = null;

  constructor(params: ElementParams = {}) {
    this.params = params;
  }

  get viewStates(): Set<ViewState> {
    this.states ??= new Set();
    return this.states;
  }

  get obj3d(): Object3D | null {
    if (!this.display && this.piece) this.buildObject3d();
    return this.display;
  }
  set obj3d(object: Object3D | null) {
    this.display = object;
  }

  /** What the pick list holds for it. */
  get pickObject(): Object3D | null {
    if (this.piece && this.entityRef?.pickObject) return this.entityRef.pickObject;
    if (!this.obj3d) this.buildObject3d();
    return this.obj3d;
  }

  /** To be called when the registry has taken it up. */
  registered(): void {
    if (!this.piece && !this.display) this.buildObject3d();
  }

  /** The feature that made it. */
  get hi(): FeatureId | undefined {
    return this.ownHi;
  }
  set hi(id: FeatureId | undefined) {
    const before = this.ownHi;
    this.ownHi = id;
    if (id !== before) this.keyWatcher?.keyChanged(this, 'hi', before);
  }

  get entityId(): EntityId | undefined {
    return this.ownEntityId;
  }
  set entityId(id: EntityId | undefined) {
    const before = this.ownEntityId;
    this.ownEntityId = id;
    if (id !== before) this.keyWatcher?.keyChanged(this, 'entityId', before);
  }

  get topoId(): string | undefined {
    return this.ownTopoId;
  }
  set topoId(id: string | undefined) {
    const before = this.ownTopoId;
    this.ownTopoId = id;
    if (id !== before) this.keyWatcher?.keyChanged(this, 'topoId', before);
  }

  /** Takes the shape that a message brings. The next build shows it. */
  takeRecords(_records: readonly (Node<'DiscreteInforData'> | Node<'DiscreteData'>)[]): void {}

  /** Makes the display object from what the element knows of itself. */
  buildObject3d(_renderMode?: RenderMode): void {}

  /** Keeps its size on the screen while the zoom changes. */
  attenuateSize(_camera?: OrthographicCamera, _pointSize?: number, _gapSize?: number): void {}

  setVisible(visible: boolean): void {
    this.visible = visible;
    if (this.display) this.display.visible = visible;
  }

  /** What a constraint refers to. When it is deselected, these lose their emphasis too. */
  getRefElements(): ElementView[] {
    return [];
  }

  /** The registry has to take `obj3d` out of the scene itself. */
  dispose(): void {
    if (this.display) releaseGeometries(this.display);
    if (this.viewObj) {
      this.viewObj.removeFromParent();
      releaseGeometries(this.viewObj);
    }
  }

  isHighlight(): boolean {
    const { Highlight, RelatedHighlight, RefHighlight } = ViewState;
    return [Highlight, RelatedHighlight, RefHighlight].some(state => this.viewStates.has(state));
  }

  isSelected(): boolean {
    return this.viewStates.has(ViewState.Selected) || this.viewStates.has(ViewState.RefSelected);
  }

  setViewState(state: ViewState): void {
    if (state === ViewState.Normal) {
      this.clearViewStates();
    } else if (!this.viewStates.has(state)) {
      this.viewStates.add(state);
      this.showLargestState();
    }
  }

  clearViewState(state: ViewState): void {
    this.viewStates.delete(state);
    this.showLargestState();
  }

  clearViewStates(): void {
    this.viewStates.clear();
    this.viewState = ViewState.Normal;
    this.updateViewObj(ViewState.Normal);
  }

  computeViewState(): ViewState {
    let largest: ViewState = ViewState.Normal;
    for (const state of this.viewStates) if (state > largest) largest = state;
    return largest;
  }

  getViewObj(): Object3D | null {
    return this.viewObj;
  }

  /** Another copy, to be shown at an instance. */
  copyView(): Object3D | undefined {
    return this.getViewObj()?.clone();
  }

  updateViewObj(state: ViewState): void {
    if (state !== ViewState.Normal && this.obj3d && sceneAccess) this.attenuateSize(sceneAccess.camera);
  }

  activate(): void {
    this.active = true;
    if (this.display) this.display.visible = true;
  }

  deactivate(): void {
    this.active = false;
    if (this.display) this.display.visible = false;
    if (this.viewState !== ViewState.Normal) eventBus.emit('elementHidden', this);
  }

  private showLargestState(): void {
    const shown = this.computeViewState();
    if (shown === this.viewState) return;
    this.viewState = shown;
    this.updateViewObj(shown);
    // Painted anew, it would reach over what a section view cuts away.
    if (this.viewObj && isCut(this)) sceneEffects.clippingManager.clippedObj(this.viewObj, this.entityId);
  }

  /** The element that a display object belongs to: its own or that of the nearest ancestor with one. */
  static findElementRef(object: Object3D | null): ElementView | null {
    for (let at = object; at; at = at.parent) if (at.elementRef) return at.elementRef;
    return null;
  }

  /** A point on a curve gives its curve, any other element itself. */
  static findElementRefofElement(element: ElementView): ElementView {
    return (element instanceof Element && element.elementRef) || element;
  }
}

// Values that most elements never change are kept here once, not in each of hundreds of thousands.
Object.assign(Element.prototype, {
  visible: true,
  active: true,
  display: null,
  viewObj: null,
  viewState: ViewState.Normal,
});

const cutTypes: ReadonlySet<ElementType> = new Set([ElementType.EDGE, ElementType.FACE, ElementType.MESH]);

/** A section view cuts the looks of these like the model. */
export const isCut = ({ type }: ElementView) => cutTypes.has(type);

/** Releases the geometry of an object and of everything below it. All sprites share one, which stays. */
export function releaseGeometries(root: Object3D): void {
  root.traverse(object => {
    if ('geometry' in object && !('isSprite' in object))
      (object.geometry as { dispose(): void } | undefined)?.dispose();
  });
}
