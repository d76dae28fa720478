import { leaveFeatureEdit } from '../model/features/leaveFeatureEdit.ts';
import { scene } from '../scene/currentScene.ts';
import { releaseGeometries } from '../scene/registry/Element.ts';
import { selectionManager } from '../scene/registry/selectionManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { dropPreview } from './previewChange.ts';

/** Takes away what a command that has ended leaves in the 3D view. */
export function clearTraces(): void {
  // The edit of an open sketch outlasts the tools that run in it.
  if (!sketchMode.active) leaveFeatureEdit();
  dropPreview();
  for (const preview of [...(scene?.tempGroup.children ?? [])]) {
    preview.removeFromParent();
    releaseGeometries(preview);
  }
  selectionManager.clearSelections();
  scene?.render();
}
