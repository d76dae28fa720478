import { MathUtils, Vector3 } from 'three';
import { scene } from '../sceneAccess.ts';
import { getLayout, toDeviceCoordinates } from '../viewportLayout.ts';

export const PointTol = 1e-5;

/** How far a finger may miss a point, in pixels. */
export function getScreenTol(): number {
  const { width, height } = getLayout() ?? { width: 0, height: 0 };
  return MathUtils.clamp(Math.max(width, height) / 200, 1, 5);
}

/** How far a finger may miss a point in the model, in millimetres. It shrinks as the user zooms in. */
export function getCurDistol(): number {
  if (!scene) return 0;
  const { camera } = scene;
  const inWorld = (y: number) => {
    const device = toDeviceCoordinates(0, y);
    return new Vector3(device.x, device.y, 0.5).unproject(camera);
  };
  return inWorld(0).distanceTo(inWorld(getScreenTol()));
}

/** How many degrees a line may be off a direction that the user means. It shrinks as he zooms in. */
export function getCurAngletol(): number {
  const zoom = scene?.camera.zoom ?? 1;
  return zoom >= 1 ? 1 / zoom : 1.85 * Math.cos(zoom);
}
