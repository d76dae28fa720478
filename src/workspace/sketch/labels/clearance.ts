import type { Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';

/** Half of what a number takes on the screen, in pixels. */
export const [halfWidth, halfHeight] = [26, 13];
/** In pixels: a little more around it. */
export const room = 8;

/** How far a number stands from a line across `direction`, or from an end in it, without covering it. */
export function clearance({ x, y }: Vector3): number {
  const pixels = halfWidth * Math.abs(x) + halfHeight * Math.abs(y) + room;
  return scene ? pixels * pixelSize(scene.camera) : 0;
}
