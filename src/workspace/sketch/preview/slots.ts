// Outlines of slots about their centre lines, of which `width` is a point on the border.
import { Vector3 } from 'three';

/** The unit vector to the left of the way from one point to the other. */
const leftOf = (from: Vector3, to: Vector3) => new Vector3(from.y - to.y, to.x - from.x).normalize();

/** Half the width. */
export const straightRadius = (start: Vector3, end: Vector3, width: Vector3) =>
  Math.abs(width.clone().sub(start).dot(leftOf(start, end)));

/** The centre line of a bent slot. */
export interface Bow {
  center: Vector3;
  start: Vector3;
  end: Vector3;
  clockwise: boolean;
}

/** Half the width. The inner side can't go beyond the centre. */
export function bentRadius({ center, start }: Bow, width: Vector3): number {
  const radius = center.distanceTo(start);
  return Math.min(radius, Math.abs(radius - center.distanceTo(width)));
}
