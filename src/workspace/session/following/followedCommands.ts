// What the commands of the followed user show beside the model, until they end.
import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { mateAnimationHelper } from '../../model/assembly/mateAnimation.ts';
import { activeRedefineTempHideInstances } from '../../model/assembly/redefinition.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { showWholePart } from '../../model/features/leaveFeatureEdit.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { hideFinishedSketch } from '../../model/parsing/workSketch.ts';
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { FeatureId } from '../../scene/types.ts';

/**
 * Only these are shown. Changes of the document come to all co-editors anyway, and answers to questions concern only
 * the one who asked.
 */
const shown: readonly (string | undefined)[] = ['preview', 'previewCurve', 'work', 'init'];

export function showFollowedCommand(reply: Message, command = ''): void {
  const succeeded = (ModelDataReader.getStatus(reply) ?? 0) === 0;
  const mode = isSketchStep(reply) ? 'work' : ModelDataReader.getMode(reply);
  if (command === 'previewSingleMating') {
    if (succeeded) mateAnimationHelper.playMateAnimation(reply);
    else assemblyManager.disposePreviewMateInstance();
  } else if (succeeded && shown.includes(mode)) {
    // He may have opened the sketch before this user began to follow him.
    if (mode === 'work') hideFinishedSketch(reply);
    ModelDataParser.parseModelData(reply, mode);
  }
}

/** An undo or a redo within the sketch that he has open, or one that has led him there. */
function isSketchStep(reply: Message): boolean {
  const isUndoOrRedo = ['undo', 'redo'].includes(ModelDataReader.getMode(reply) ?? '');
  return isUndoOrRedo && Boolean(ModelDataReader.getSketchWorkState(reply));
}

export function leaveFollowedPreview(): void {
  elementManager.disposePreviewElement();
  if (mateAnimationHelper.active) mateAnimationHelper.revertMateAnimation();
  else assemblyManager.disposePreviewMateInstance();
  scene?.render();
}

export function leaveFollowedEdit(): void {
  showWholePart();
  activeRedefineTempHideInstances();
  leaveFollowedPreview();
}

/** A sketch that this user has open himself stays: it ends when he leaves it. */
export function leaveFollowedSketch(): void {
  if (sketchMode.active) return;
  // The notice that he has left it comes late, or never, when he has got no answer.
  showWholePart();
  // Of a sketch that he has begun before, his next step may come first. The feature comes with all the rest.
  const { sketchFeature } = sketchManager;
  sketchManager.dispose();
  if (sketchFeature && elementManager.getElementsByFeature(sketchFeature).length === 0)
    forgetSketch(sketchFeature);
  scene?.render();
}

/** Until he finishes the sketch, the part has none. */
function forgetSketch({ id }: { id: FeatureId }): void {
  entityManager.removeEntity(entityManager.getEntityByFeatureId(id)?.id ?? '');
  // The kernel itself takes away a sketch that was left empty.
  const place = featureManager.featureList.findIndex(feature => feature.id === id);
  if (place < 0) return;
  featureManager.removeFeature(id);
  // What others have made since may stand before it.
  if (place <= featureManager.rollIndex) featureManager.rollIndex -= 1;
  eventBus.emit('modelChanged');
}

export function setInstanceTransparent(instanceId: string, transparent: boolean): void {
  const instance = assemblyManager.getInstance(instanceId);
  if (!instance) return;
  instance.setTransparent(transparent);
  renderGroupController.modifyInstance(instance);
  instanceTreeView.generateTreeView();
  // The colour of the selection would cover it.
  selectionManager.clearSelections();
  viewEffectManager.clearHighlights();
  scene?.render();
}
