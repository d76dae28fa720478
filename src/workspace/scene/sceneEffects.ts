// Render modes and the section view, as far as registries, selection and picking call them. They are built on the
// registries and connect themselves when they load; until then every face is drawn as its entity built it, uncut.

import type { SceneEffects } from './types.ts';

export const sceneEffects: SceneEffects = {
  modelChanged: () => {},
  applyRenderMode: () => {},
  clippingManager: {
    clippedObj: () => {},
    clippedInsObj: () => {},
    setCoverVisible: () => {},
    isClippedObj3dPicked: () => true,
  },
};

export function connectEffects(effects: Partial<SceneEffects>): void {
  Object.assign(sceneEffects, effects);
}
