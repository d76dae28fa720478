// The one live scene of the workspace. It stands in a file of its own so that elements, registries and tools
// reach the scene without importing it: the scene itself imports most of them.

import type { WorkspaceScene } from './WorkspaceScene.ts';

/** Undefined until the first document is loaded; look at it at every use, a document may bring a new one. */
export let scene: WorkspaceScene | undefined;

export function setScene(next: WorkspaceScene | undefined): void {
  if (scene !== next) scene?.leaveView();
  scene = next;
}

/** A section view is shown exactly while the renderer clips. */
export function isSectionActive(): boolean {
  return scene?.renderer?.localClippingEnabled ?? false;
}
