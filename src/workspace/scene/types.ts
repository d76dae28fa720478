// What the scene and the model objects know of each other. Types only: whoever needs the other side imports
// these and gets the objects themselves from a registry or from `modelServices`.

import type { Box3, BufferGeometry, Intersection, Matrix4, Object3D, Ray, Vector3 } from 'three';
import type { ElementType, EntityType, GeomType, RenderMode, ViewState } from './enums.ts';

/** Three numbers as the model messages carry a point or a direction. */
export type Triple = readonly [x: number, y: number, z: number];

/** Numbers in the open part; the datum axes are called "X", "Y" and "Z". */
export type ElementId = number | string;
export type EntityId = number | string;
export type FeatureId = number;

// ---------------------------------------------------------------- elements

/** Geometry of an element. Which members are there follows from its kind; subclasses narrow the type. */
export interface ElementParams {
  type?: GeomType;
  length?: number;
  radius?: number;
  startPoint?: Triple;
  endPoint?: Triple;
  middlePoint?: Triple;
  centerPoint?: Triple;
  startVector?: Triple;
  endVector?: Triple;
  /** Points, vertices, snap points and points on curves. */
  position?: Vector3;
  /** The display geometry of faces and edges, one for each display record. */
  geometries?: BufferGeometry[];
  [name: string]: unknown;
}

/**
 * What picking, selecting and highlighting need. The elements of the open part (`Element` and its subclasses)
 * have it, and so have the elements of a part definition that an assembly places many times.
 */
export interface ElementView {
  id: ElementId;
  type: ElementType;
  params: ElementParams;
  /** Its root carries `elementRef`, which leads from an object under the finger back to the element. */
  obj3d: Object3D | null;
  /** The copy that the select and highlight groups show. */
  viewObj: Object3D | null;
  viewState: ViewState;
  viewStates: Set<ViewState>;
  /** The kernel's text for the same piece, stable over edits. */
  topoId?: string;
  entityId?: EntityId;
  entityRef?: Entity;
  selected?: boolean;

  /** Makes `obj3d` from what the element knows of itself. */
  buildObject3d(renderMode?: RenderMode): void;
  getViewObj(): Object3D | null;
  copyView(): Object3D | undefined;
  updateViewObj(state: ViewState): void;
  isHighlight(): boolean;
  isSelected(): boolean;
  setViewState(state: ViewState): void;
  clearViewState(state: ViewState): void;
  clearViewStates(): void;
  computeViewState(): ViewState;
}

// ---------------------------------------------------------------- entities

/** The row of an entity in the panels, which set `visible`, `renaming` and `selected` in it. */
export interface EntityViewInfo {
  id: EntityId;
  orgFeatureId: FeatureId;
  name: string;
  type: EntityType;
  elementList: ElementId[];
  visible: boolean;
  renaming: boolean;
  selected: boolean;
}

/** A body, sketch, curve, datum or mesh: it owns elements and shows them as one display object. */
export interface Entity {
  id: EntityId;
  type: EntityType;
  name: string;
  featureId: FeatureId;
  orgFeatureId: FeatureId;
  /** The kernel's text for it, the same on every device. */
  topoId?: string | null;
  elementList: ElementId[];
  visible: boolean;
  /** Whether the document shows it. The user's own choice is seen before the kernel has answered. */
  savedVisible: boolean;
  /** Carries `entityId`. */
  obj3d: Object3D | null;
  /** Stands in the pick list for all pieces of a body. */
  readonly pickObject?: Object3D | null;

  buildObj3d(): Object3D;
  viewInfo(): EntityViewInfo;
  activate(): void;
  deactivate(): void;
  setVisible(visible: boolean): void;
  /** Takes the display object out of the scene and releases what belongs to the entity alone. */
  dispose(): void;
}

// ---------------------------------------------------------------- assemblies

/** The definition of a part that an assembly places one or many times. */
export interface Proto {
  readonly id: string;
  readonly elementMap: ReadonlyMap<ElementId, ElementView>;
  readonly entityList: readonly Entity[];
  /** The faces of its closed bodies as one geometry, for section caps. */
  buildFaceTemplatesWithoutShell(): BufferGeometry | null;
}

/**
 * One placement of a part definition, or a sub-assembly. Whoever changes what is seen of it calls `modifyInstance` of
 * `renderGroupController` afterwards.
 */
export interface Instance {
  readonly id: string;
  readonly name: string;
  /** The kernel's text for it, stable over edits. */
  index: string;
  /** It is loaded and shown, and so is all that it sits in. */
  readonly visible: boolean;
  readonly protoRef: Proto | null;
  /** Clipped by the section view on its own. */
  readonly aloneClip: boolean;
  /** What is drawn of it, with all that sits in it, while it is see-through or clipped on its own. */
  readonly copyObj: Object3D | null;
  /** The instance and everything in it. */
  subtree(): Iterable<Instance>;
  getMatrixWorld(): Matrix4;
  /** Puts a display object where the instance stands, or moves it as the instance has moved since its last message. */
  applyTransform(object: Object3D | null, relative?: boolean): void;
  setAloneClip(flag: boolean): void;
}

export interface SelectedInstanceElement {
  instance: Instance;
  element: ElementView;
  intersect: RayHit | null;
  /** The placed copy in the select group. */
  obj: Object3D;
}

// ---------------------------------------------------------------- the managers above the scene

export interface FeatureRecord {
  id: FeatureId;
  /** "XY", "YZ" and "XZ" are the three standard datum planes. */
  uuid?: string | null;
}

/** What the scene asks of the managers above it; `joinRooms.ts` hands them in. */
export interface ModelServices {
  featureManager: {
    getFeature(id: FeatureId): FeatureRecord | undefined;
  };
  sketchMarks: {
    readonly isShowConstraint: boolean;
    readonly isShowDimension: boolean;
  };
  mbdManager: {
    getElementsByEntity(id: EntityId): readonly { activate(): void; deactivate(): void }[];
  };
  assemblyManager: {
    readonly instances: readonly Instance[];
    readonly protos: readonly Proto[];
    getInstance(id: string): Instance | undefined;
    /** The element of a part definition that an instance shows. */
    getElement(id: ElementId, instanceId: string): ElementView | undefined;
    /** What a ray tests for all instances; nothing while there are none. */
    readonly instanceObj3dList: readonly Object3D[];
  };
  renderGroupController: {
    modifyInstance(instance: Instance): void;
  };
  createCapturePoint(): CapturePoint;
}

/** A point that a drawing tool can snap to though no geometry ends there. */
export interface CapturePoint extends ElementView {
  captureType: string;
  captureRefs: ElementView[];
  setWorkMode(flag: boolean): void;
}

// ---------------------------------------------------------------- picking

/** The 3D view's place in its parent, in pixels, as its last layout notice gave it. */
export interface ViewportLayout {
  width: number;
  height: number;
  left?: number;
  top?: number;
}

/** Something under the finger. Lists of hits come nearest first. */
export interface RayHit extends Pick<Intersection, 'distance' | 'point' | 'object' | 'face' | 'index'> {
  /** The element, where `object` doesn't lead to it. */
  elementRef?: ElementView;
  /** A finger means this only where nobody asks for elements of that type. */
  yieldsTo?: ElementType;
  /** A line or a point that a finger has touched, maybe beside its middle. */
  isByFinger?: boolean;
  /** The cut surface of a body that a section has opened. The element is then just one of that body. */
  isCap?: boolean;
  /** It lies behind what the user sees there, and can be picked all the same. */
  isBehind?: boolean;
  /** A corner that the user sees, though a line or a steep face beside it comes nearer to him. */
  isSeen?: boolean;
  /** The text of a dimension, not one of its lines. */
  isText?: boolean;
}

/** A touch on the 3D view, in pixels relative to it. */
export interface ViewTouch {
  locationX: number;
  locationY: number;
}

export interface ViewTouchEvent extends ViewTouch {
  touches: readonly ViewTouch[];
  /** "touch" for a finger, which reaches further than a "mouse" or a "pen". */
  pointerType?: string;
  /** When the finger came down, by `performance.now()`. */
  time?: number;
  /** The system took the finger away, for a gesture of its own. */
  cancelled?: boolean;
}

// ---------------------------------------------------------------- the scene

/** What the registries, selection and picking ask of the render modes and the section view. */
export interface SceneEffects {
  /** Instances or the whole model look different: the section follows with the next frame. */
  modelChanged(): void;
  applyRenderMode(mode: RenderMode, objects?: readonly Object3D[]): void;
  clippingManager: {
    /** What the selection shows over an entity, or an instance, is cut like it as long as it is shown. */
    clippedObj(object: Object3D, entityId: EntityId | undefined): void;
    clippedInsObj(object: Object3D, instance: Instance): void;
    /** What a ray hits of the model as the section shows it, for a finger that came down at that time. Hits come nearest first. */
    hitsOf(hits: readonly RayHit[], ray: Ray, time?: number): RayHit[];
  };
}

// What display objects carry to lead back to the model. Copies made with `clone` lack these.
declare module 'three/src/core/Object3D.js' {
  interface Object3D {
    elementRef?: ElementView;
    entityId?: EntityId;
    instanceRef?: Instance;
    /** Around all of a body, in the world. Thousands are asked for it after each change. */
    readonly bodyBox?: Box3;
    /** Shows an instance apart from the others of its part. */
    isolate?: boolean;
    /** Render modes pass it by: it keeps its own materials. */
    noRenderMode?: boolean;
  }
}
