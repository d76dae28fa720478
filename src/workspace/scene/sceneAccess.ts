// What registries, materials, picking and the camera ask of the live scene. It is built on them, so they don't know
// its class; the rooms above take the whole scene from `currentScene.ts`.
import type { Group, Object3D, OrthographicCamera, Plane, Vector3 } from 'three';
import type { RenderMode } from './enums.ts';
import type { ModelGroup } from './ModelGroup.ts';
import type { PointerLike } from './pointer.ts';
import type { RayHit, ViewTouchEvent } from './types.ts';

export interface SceneAccess {
  readonly camera: OrthographicCamera;
  readonly renderMode: RenderMode;
  readonly entityGroup: ModelGroup;
  readonly selectGroup: Group;
  readonly highlightGroup: Group;
  readonly clipHelpGroup: Group;
  readonly stencilGroup: Group;
  render(): void;
  fitToLayout(): void;
  updateMatrixWorld(): void;
  worldToScreen(point: Vector3): Vector3;
  addHighlight(object: unknown): void;
  removeHighlight(object: Object3D): void;
  clearHighlights(): boolean;
  addSelect(object: unknown): void;
  removeSelect(object: Object3D): void;
  clearSelects(): boolean;
  calcIntersections(objects: readonly (Object3D | null | undefined)[], event: ViewTouchEvent): RayHit[];
  calcIntersectionsWithPlane(plane: Plane, event: PointerLike): Vector3 | null;
}

/** Undefined until the first document is loaded; look at it at every use, a document may bring a new one. */
export let sceneAccess: SceneAccess | undefined;

export function setSceneAccess(next: SceneAccess | undefined): void {
  sceneAccess = next;
}
