import { Box3, Matrix4, type Object3D, type OrthographicCamera, Vector2, Vector3 } from 'three';
import type { CameraControl } from './CameraControl.ts';

/** Changes the view's size. If that pushes an object out of sight, the picture is moved until it shows again. */
export function keepInSight(
  object: Object3D,
  { camera, target }: CameraControl,
  changeSize: () => void,
): void {
  const box = new Box3().setFromObject(object);
  const wasSeen = !box.isEmpty() && outside(box, camera).length() === 0;
  changeSize();
  if (!wasSeen) return;
  const { x, y } = outside(box, camera);
  const [right, up] = [new Vector3(), new Vector3()];
  camera.matrixWorld.extractBasis(right, up, new Vector3());
  for (const point of [camera.position, target])
    point
      .addScaledVector(right, (x * camera.right) / camera.zoom)
      .addScaledVector(up, (y * camera.top) / camera.zoom);
  camera.updateMatrixWorld();
}

/** How far the box reaches out of the view, which goes from -1 to 1. One that is too large has no better place. */
function outside(box: Box3, camera: OrthographicCamera): Vector2 {
  const toView = new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
  const { min, max } = box.clone().applyMatrix4(toView);
  const way = (from: number, to: number) => (to - from > 2 ? 0 : Math.min(0, from + 1) + Math.max(0, to - 1));
  return new Vector2(way(min.x, max.x), way(min.y, max.y));
}
