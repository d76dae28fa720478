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
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { FeatureId } from '../../scene/types.ts';

/** What changes the document comes to all co-editors anyway, and answers to questions are for him who asked. */
const shown: readonly (string | undefined)[] = ['preview', 'previewCurve', 'work', 'init'];

export function showFollowedCommand(reply: Message, command = ''): void {
  const succeeded = (ModelDataReader.getStatus(reply) ?? 0) === 0;
  if (command === 'previewSingleMating') {
    if (succeeded) mateAnimationHelper.playMateAnimation(reply);
    else assemblyManager.disposePreviewMateInstance();
  } else if (succeeded && (shown.includes(ModelDataReader.getMode(reply)) || isSketchStep(reply)))
    ModelDataParser.parseModelData(reply);
}

/** An undo in the sketch that he has open. One that opens a sketch comes to all co-editors. */
function isSketchStep(reply: Message): boolean {
  const isUndoOrRedo = ['undo', 'redo'].includes(ModelDataReader.getMode(reply) ?? '');
  return isUndoOrRedo && Boolean(ModelDataReader.getSketchWorkState(reply) && sketchManager.sketchFeature);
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
  elementManager.removeMiddleElements();
  leaveFollowedPreview();
}

/** A sketch that is open on this device too ends with its own mode. */
export function leaveFollowedSketch(): void {
  const { sketchFeature } = sketchManager;
  if (!sketchFeature || sketchMode.active) return;
  sketchManager.dispose();
  if (elementManager.getElementsByFeature(sketchFeature).length === 0) forgetSketch(sketchFeature);
  scene?.render();
}

/** The part has no such sketch until he finishes it. */
function forgetSketch({ id }: { id: FeatureId }): void {
  entityManager.removeEntity(entityManager.getEntityByFeatureId(id)?.id ?? '');
  featureManager.removeFeature(id);
  featureManager.rollIndex -= 1;
  eventBus.emit('parseFinish');
}

export function setInstanceTransparent(instanceId: string, transparent: boolean): void {
  const instance = assemblyManager.getInstance(instanceId);
  if (!instance) return;
  instance.setTransparent(transparent);
  renderGroupController.modifyInstance(instance);
  instanceTreeView.generateTreeView();
  // The colour of what is selected would cover it.
  selectionManager.clearSelections();
  viewEffectManager.clearHighlights();
  scene?.render();
}
