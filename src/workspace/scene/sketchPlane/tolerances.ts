import { MathUtils, Vector3 } from 'three';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { getLayout, toDeviceCoordinates } from '../viewportLayout.ts';

export const PointTol = 1e-5;

/** How far a finger may miss a point, in pixels. */
export function getScreenTol(): number {
  const { width, height } = getLayout() ?? { width: 0, height: 0 };
  return MathUtils.clamp(Math.max(width, height) / 200, 1, 5);
}

/** How far a finger may miss a point in the model, in millimetres. It shrinks as the user zooms in. */
export function getCurDistol(): number {
  if (!sceneAccess) return 0;
  const { camera } = sceneAccess;
  const inWorld = (y: number) => {
    const device = toDeviceCoordinates(0, y);
    return new Vector3(device.x, device.y, 0.5).unproject(camera);
  };
  return inWorld(0).distanceTo(inWorld(getScreenTol()));
}

/** What the user draws is at least so long, in millimetres. Points that lie nearer to each other are meant as one. */
export const leastLength = () => Math.min(1, getCurDistol());

/** In millimetres. In a smaller model the user has to zoom in to see as much of it, but draws no more exactly. */
const usualSize = 100;

/** The zoom as it would be in a model of the usual size. */
export const getCurCloseness = () =>
  (sceneAccess?.camera.zoom ?? 1) * Math.min(1, SceneBoundingBox.getBoundBoxSize() / usualSize);

/** How many degrees a line may be off a direction that the user means. It shrinks as he zooms in. */
export function getCurAngletol(): number {
  const zoom = getCurCloseness();
  return zoom >= 1 ? 1 / zoom : 1.85 * Math.cos(zoom);
}
