import { scene } from './currentScene.ts';
import { applyRenderMode } from './effects/renderModes.ts';
import type { RenderMode } from './enums.ts';
import { modelChanged } from './sceneEffects.ts';

/** Shows the whole model in another mode. */
export function showRenderMode(mode: RenderMode): void {
  scene?.setRenderMode(mode);
  applyRenderMode(mode);
  modelChanged();
  scene?.render();
}
