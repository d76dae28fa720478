import { type OrthographicCamera, Vector3 } from 'three';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';

const forward = new Vector3();
const offset = new Vector3();

/**
 * Draws with a depth range that just holds what can be seen. The camera's own range is as deep as a hall. Its depth
 * steps would be as thick as the walls of a watch part, whose edges would then break up.
 */
export function withFittedDepth(camera: OrthographicCamera, target: Vector3, draw: () => void): void {
  const { near, far } = camera;
  camera.getWorldDirection(forward);
  const depthOf = (point: Vector3) => offset.subVectors(point, camera.position).dot(forward);
  const { bbox } = SceneBoundingBox;
  const [model, view] = [depthOf(bbox.getCenter(offset)), depthOf(target)];
  // Datum planes and sketches may reach out of the model, as far as the view shows them.
  const [modelSize, viewSize] = [
    SceneBoundingBox.getBoundBoxSize(),
    (10 * (camera.top - camera.bottom)) / camera.zoom,
  ];
  camera.near = Math.max(near, Math.min(model - modelSize, view - viewSize));
  camera.far = Math.min(far, Math.max(model + modelSize, view + viewSize));
  camera.updateProjectionMatrix();
  draw();
  camera.near = near;
  camera.far = far;
  camera.updateProjectionMatrix();
}
