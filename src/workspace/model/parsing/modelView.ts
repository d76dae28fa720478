// What follows from a message once the registries are up to date.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { featureManager } from '../features/featureManager.ts';

/** The roll-back bar stands behind the feature that the message names. */
export function moveRollBar(message: Message): void {
  const id = ModelDataReader.getRollFeatureId(message);
  const feature = id ? featureManager.getFeature(id) : undefined;
  const place = feature ? featureManager.featureList.indexOf(feature) : -1;
  if (place >= 0) featureManager.rollIndex = place;
}

/** The camera reaches the whole model and turns about its middle. */
export function showModel(): void {
  const box = SceneBoundingBox.calcSceneBoundingBox();
  if (!scene) return;
  scene.cameraTransition.changeCameraView();
  scene.cameraControl.updateBoxCenter(box);
  showPreview();
}

/** What is drawn beside the model changes neither its box nor its middle. */
export function showPreview(): void {
  scene?.updateMatrixWorld();
  scene?.render();
}
