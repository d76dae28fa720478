import { type OrthographicCamera, Vector3 } from 'three';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';

const forward = new Vector3();
const offset = new Vector3();
const place = new Vector3();

/**
 * Draws with a depth range that just holds what can be seen, and from the middle of it. The camera's own range is as deep as
 * a hall. Its depth steps would be as thick as the walls of a watch part, whose edges would then break up. And the graphics
 * card counts from the camera: from far away it can't tell a small face from the section plane in which that lies.
 */
export function withFittedDepth(camera: OrthographicCamera, target: Vector3, draw: () => void): void {
  const { near, far, position } = camera;
  camera.getWorldDirection(forward);
  const depthOf = (point: Vector3) => offset.subVectors(point, position).dot(forward);
  const { bbox } = SceneBoundingBox;
  const [model, view] = [depthOf(bbox.getCenter(offset)), depthOf(target)];
  // Datum planes and sketches may reach out of the model, as far as the view shows them.
  const [modelSize, viewSize] = [
    SceneBoundingBox.getBoundBoxSize(),
    (10 * (camera.top - camera.bottom)) / camera.zoom,
  ];
  const first = Math.max(near, Math.min(model - modelSize, view - viewSize));
  const last = Math.min(far, Math.max(model + modelSize, view + viewSize));
  const half = (last - first) / 2;
  place.copy(position);
  position.addScaledVector(forward, first + half);
  setDepth(camera, -half, half);
  draw();
  position.copy(place);
  setDepth(camera, near, far);
}

function setDepth(camera: OrthographicCamera, near: number, far: number): void {
  camera.near = near;
  camera.far = far;
  camera.updateProjectionMatrix();
  camera.updateMatrixWorld();
}
