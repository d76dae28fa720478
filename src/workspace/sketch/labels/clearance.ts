import type { Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';

/** Half of what a number takes on the screen, in pixels, with a little room around it. */
export const [halfWidth, halfHeight, room] = [26, 13, 8];

/** How far a number stands from a line across `direction`, or from an end in it, without covering it. */
export function clearance({ x, y }: Vector3): number {
  const pixels = halfWidth * Math.abs(x) + halfHeight * Math.abs(y) + room;
  return scene ? pixels * pixelSize(scene.camera) : 0;
}
