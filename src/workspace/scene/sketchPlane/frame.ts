// The edited sketch lies in the plane z = 0 of its own coordinates. These change points between them and the world.

import type { Vector3 } from 'three';
import { sketchManager } from '../registry/sketchManager.ts';

export function toXoy(point: Vector3): Vector3 {
  return point.clone().applyMatrix4(sketchManager.matrix.clone().invert());
}

export function fromXoy(point: Vector3): Vector3 {
  return point.clone().applyMatrix4(sketchManager.matrix);
}
