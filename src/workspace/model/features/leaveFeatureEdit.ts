import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { featureManager } from './featureManager.ts';

/** Ends this user's edit of a feature. */
export function leaveFeatureEdit(): void {
  if (!featureManager.featureInEdit) return;
  showWholePart();
  featureManager.featureInEdit = null;
}

/** Shows the part again as it was before a feature was opened for an edit, by this user or by one whom he follows. */
export function showWholePart(): void {
  featureManager.undoUpdateFeatureListForEdit();
  entityManager.updateEntityInfoListForExit();
  entityManager.activateUndoEntities();
  entityManager.disposeRedoEntities();
  elementManager.disposeRedoElements();
  elementManager.updateElementObj3dList();
}
