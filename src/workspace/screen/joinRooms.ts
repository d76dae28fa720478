// Joins the rooms of the workspace: what the lower ones ask of the higher ones, and what is cleared when a document
// closes. Whoever adds a manager gives it its place here. Without this file nothing in the workspace runs.
import { joinCommands } from '../commands/commandServices.ts';
import { runningCommand } from '../commands/runningCommand.ts';
import { cacheVariableManager } from '../commands/variables/cacheVariableManager.ts';
import { variableManager } from '../commands/variables/variableManager.ts';
import { mbdManager } from '../model/annotations/mbdManager.ts';
import { viewManager } from '../model/annotations/viewManager.ts';
import { assemblyManager } from '../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../model/assembly/instanceTreeView.ts';
import { mateAnimationHelper } from '../model/assembly/mateAnimation.ts';
import { renderGroupController } from '../model/assembly/renderGroupController.ts';
import { FastCapturePoint } from '../model/elements/FastCapturePoint.ts';
import { sharedPoint } from '../model/elements/points.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { joinSession } from '../model/sessionServices.ts';
import { scene } from '../scene/currentScene.ts';
import { clippingManager } from '../scene/effects/ClippingManager.ts';
import { applyRenderMode } from '../scene/effects/renderModes.ts';
import { entityMaterialStore } from '../scene/materials/entityMaterialStore.ts';
import { materialStore } from '../scene/materials/materialStore.ts';
import { modelLook } from '../scene/modelLook.ts';
import { joinModel } from '../scene/modelServices.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { SceneBoundingBox } from '../scene/registry/sceneBoundingBox.ts';
import { selectionManager } from '../scene/registry/selectionManager.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../scene/registry/viewEffectManager.ts';
import { joinEffects } from '../scene/sceneEffects.ts';
import { sketchFastCapture } from '../scene/sketchPlane/fastCapture.ts';
import { inkMaterials } from '../scene/text/inkMaterials.ts';
import { joinClearing } from '../scene/workspaceLife.ts';
import { coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { documentController } from '../session/documents/documentController.ts';
import { leaveFollowedSketch } from '../session/following/followedCommands.ts';
import { following } from '../session/following/following.ts';
import { thumbnailService } from '../session/thumbnails/thumbnailService.ts';
import { goStep } from '../sketch/kernel/sketchHistory.ts';
import { sketchQueue } from '../sketch/kernel/sketchQueue.ts';
import { sketchMarks } from '../sketch/preview/sketchMarks.ts';
import { sketchService } from '../sketch/session/sketchService.ts';
import { panels } from './panels.tsx';

// ------------------------------------------- what the rooms ask of each other

joinModel({
  featureManager,
  mbdManager,
  assemblyManager,
  sketchMarks,
  renderGroupController,
  createCapturePoint: () => new FastCapturePoint(),
});

joinEffects({ modelChanged: clippingManager.modelChanged, applyRenderMode, clippingManager });

joinSession({
  sketchService,
  variableManager,
  makeWayForSketch() {
    runningCommand.end();
    following.stop();
  },
  documentType: () => documentController.activeDocument?.type,
  leaveFollowedSketch: () => coeditorManager.isFollower() && leaveFollowedSketch(),
});

joinCommands({ panels, sketchService, sketchQueue, goStep });

// ------------------------------------------- what is cleared when a document closes

joinClearing([
  () => thumbnailService.renew(),
  // Leaves the sketch on this device alone, because nobody is there to answer a question.
  () => sketchService.abandon(),
  // What refers to elements is cleared before the elements.
  () => viewEffectManager.dispose(),
  () => selectionManager.dispose(),
  () => sketchFastCapture.reset(),
  () => sketchManager.dispose(),
  () => mateAnimationHelper.reset(),
  () => instanceTreeView.dispose(),
  () => assemblyManager.dispose(),
  () => featureManager.dispose(),
  () => mbdManager.dispose(),
  () => viewManager.dispose(),
  () => entityManager.dispose(),
  () => elementManager.dispose(),
  () => clippingManager.dispose(),
  () => SceneBoundingBox.dispose(),
  () => scene?.dispose(),
  // Shared materials would keep the old renderer in memory.
  () => materialStore.release(),
  () => entityMaterialStore.release(),
  () => inkMaterials.release(),
  () => sharedPoint.release(),
  () => cacheVariableManager.reset(),
  () => variableManager.dispose(),
  () => modelLook.dispose(),
]);
