import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { featureManager } from './featureManager.ts';

/** Shows the part again as it was before a feature was opened for an edit. */
export function leaveFeatureEdit(): void {
  if (!featureManager.featureInEdit) return;
  featureManager.undoUpdateFeatureListForEdit();
  entityManager.updateEntityInfoListForExit();
  entityManager.activateUndoEntities();
  entityManager.disposeRedoEntities();
  elementManager.disposeRedoElements();
  elementManager.updateElementObj3dList();
  featureManager.featureInEdit = null;
}
