// Updates the view once a message is in the registries.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { featureManager } from '../features/featureManager.ts';

/** Puts the roll-back bar behind the feature that the message names. */
export function moveRollBar(message: Message): void {
  const id = ModelDataReader.getRollFeatureId(message);
  const feature = id ? featureManager.getFeature(id) : undefined;
  const place = feature ? featureManager.featureList.indexOf(feature) : -1;
  if (place >= 0) featureManager.rollIndex = place;
}

/** Lets the camera reach the whole model and turn about its middle. */
export function showModel(): void {
  const box = SceneBoundingBox.calcSceneBoundingBox();
  if (!scene) return;
  scene.cameraTransition.changeCameraView();
  scene.cameraControl.updateBoxCenter(box);
  showPreview();
}

/** A preview changes neither the model's box nor its middle. */
export function showPreview(): void {
  scene?.updateMatrixWorld();
  scene?.render();
}
