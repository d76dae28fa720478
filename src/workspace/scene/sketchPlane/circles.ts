// Circles and angles of the open sketch, for commands that have points of the world. Drawing tools reckon in the sketch's own
// coordinates: `rounds.ts`.
import { MathUtils, Vector3 } from 'three';
import { sceneAccess } from '../sceneAccess.ts';
import { fromXoy, toXoy } from './frame.ts';
import { roundThrough } from './rounds.ts';

/**
 * The world centre of the circle through three world points. Points on one line give no finite centre.
 * Not called yet.
 */
export function computCenterForThreePnts(a: Vector3, b: Vector3, c: Vector3): Vector3 {
  const round = roundThrough(toXoy(a), toXoy(b), toXoy(c));
  return round ? fromXoy(round.center) : new Vector3(Infinity, Infinity, Infinity);
}

/** The direction from a to b in the sketch, in degrees from 0 to 360; equal points give 90. Not called yet. */
export function computeAngle(a: Vector3, b: Vector3): number {
  const direction = toXoy(b).sub(toXoy(a)).normalize();
  const angle = MathUtils.radToDeg(Math.acos(MathUtils.clamp(direction.x, -1, 1)));
  return direction.y < 0 ? 360 - angle : angle;
}

/** The world point at a distance and an angle in degrees from a world point, in the sketch. Not called yet. */
export function computeTargetPntWithAngle(point: Vector3, angle: number, length: number): Vector3 {
  const radians = MathUtils.degToRad(angle);
  const step = new Vector3(Math.cos(radians), Math.sin(radians), 0).multiplyScalar(length);
  return fromXoy(toXoy(point).add(step));
}

/** Not called yet. */
export const convertRadianToAngle = (angle: number) => Math.abs(MathUtils.radToDeg(angle));

/** Where the i-th inference icon stands beside a point, counted from 0. */
export function computConstraintPos(point: Vector3, i: number): Vector3 {
  const step = 15 / (sceneAccess?.camera.zoom ?? 1);
  return new Vector3(point.x + step * (i + 1), point.y, point.z);
}
