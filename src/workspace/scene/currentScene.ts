// The one live scene of the workspace. It stands in a file of its own so that elements, registries and tools
// reach the scene without importing it: the scene itself imports most of them.

import type { SceneAccess } from './types.ts';

/** Undefined until the first document is loaded; look at it at every use, a document may bring a new one. */
export let scene: SceneAccess | undefined;

export function setScene(next: SceneAccess | undefined): void {
  scene = next;
}
