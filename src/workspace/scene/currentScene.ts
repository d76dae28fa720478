// The live scene of the workspace, for all rooms above the scene. What the scene itself is built on uses
// `sceneAccess.ts`.

import { setSceneAccess } from './sceneAccess.ts';
import type { WorkspaceScene } from './WorkspaceScene.ts';

/** Undefined until the first document is loaded. Don't keep it: another document may bring a new one. */
export let scene: WorkspaceScene | undefined;

export function setScene(next: WorkspaceScene | undefined): void {
  if (scene !== next) scene?.leaveView();
  scene = next;
  setSceneAccess(next);
}
