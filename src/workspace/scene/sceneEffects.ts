// Render modes and the section view, as far as registries, selection and picking call them. They are built on the
// registries, so `joinRooms.ts` hands them in.

import { drawingRenderer } from './frames.ts';
import type { SceneEffects } from './types.ts';

export let sceneEffects: SceneEffects;

export function joinEffects(effects: SceneEffects): void {
  sceneEffects = effects;
}

export const modelChanged = () => sceneEffects.modelChanged();

/** A section view is shown exactly while the renderer clips. */
export function isSectionActive(): boolean {
  return drawingRenderer()?.localClippingEnabled ?? false;
}
