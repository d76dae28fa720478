// The edited sketch lies in the plane z = 0 of its own coordinates. These change points between them, the world
// and the screen. Screen points are pixels of the 3D view, y downwards.

import { Vector3 } from 'three';
import { meetPlane } from '../meetPlane.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { getLayout, toDeviceCoordinates } from '../viewportLayout.ts';

export function toXoy(point: Vector3): Vector3 {
  return point.clone().applyMatrix4(sketchManager.matrix.clone().invert());
}

export function fromXoy(point: Vector3): Vector3 {
  return point.clone().applyMatrix4(sketchManager.matrix);
}

/** Null if the user looks at the edge of the sketch plane, because his line of sight never meets it. */
export function touchOnSketch(point: { x: number; y: number }): Vector3 | null {
  if (!sceneAccess) return null;
  const { left = 0, top = 0 } = getLayout() ?? {};
  const at = toDeviceCoordinates(point.x - left, point.y - top);
  return meetPlane(at, sceneAccess.camera, sketchManager.geoPlane);
}

/**
 * Like `touchOnSketch`, but gives the world's origin instead of null. Use that one for points that go to the service.
 * Not called yet.
 */
export function screenPntToWorldPnt(point: { x: number; y: number }): Vector3 {
  return touchOnSketch(point) ?? new Vector3();
}

/** In whole pixels. Not called yet. */
export function worldPntToScreenPnt(point: Vector3): Vector3 {
  const { x, y } = sceneAccess?.worldToScreen(point) ?? new Vector3();
  return new Vector3(Math.round(x), Math.round(y), 0);
}

/** Not called yet. */
export function computeProjectPntOnSketch(point: Vector3 | null | undefined): Vector3 | null {
  return point ? sketchManager.geoPlane.projectPoint(point, new Vector3()) : null;
}
