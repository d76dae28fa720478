// The one live scene of the workspace, for the rooms that are built on it. What it is built on itself takes it from
// `sceneAccess.ts`.

import { setSceneAccess } from './sceneAccess.ts';
import type { WorkspaceScene } from './WorkspaceScene.ts';

/** Undefined until the first document is loaded; look at it at every use, a document may bring a new one. */
export let scene: WorkspaceScene | undefined;

export function setScene(next: WorkspaceScene | undefined): void {
  if (scene !== next) scene?.leaveView();
  scene = next;
  setSceneAccess(next);
}
