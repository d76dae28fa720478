// Outlines of slots about their centre lines, of which `width` is a point on the border.
import { Vector3 } from 'three';
import { arc, type Shape } from './shapes.ts';

const join = (...shapes: Shape[]): Shape => ({ lines: shapes.flatMap(({ lines = [] }) => lines) });

/** The unit vector to the left of the way from one point to the other. */
const leftOf = (from: Vector3, to: Vector3) => new Vector3(from.y - to.y, to.x - from.x).normalize();

/** Half the width. */
export const straightRadius = (start: Vector3, end: Vector3, width: Vector3) =>
  Math.abs(width.clone().sub(start).dot(leftOf(start, end)));

export function straightSlot(start: Vector3, end: Vector3, width: Vector3): Shape {
  const aside = leftOf(start, end).multiplyScalar(straightRadius(start, end, width));
  const [startLeft, startRight] = [start.clone().add(aside), start.clone().sub(aside)];
  const [endLeft, endRight] = [end.clone().add(aside), end.clone().sub(aside)];
  return join(arc(start, startLeft, startRight), arc(end, endRight, endLeft), {
    lines: [
      [startLeft, endLeft],
      [startRight, endRight],
    ],
  });
}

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

export function bentSlot(bow: Bow, width: Vector3): Shape {
  const { center, start, end, clockwise } = bow;
  const half = bentRadius(bow, width);
  const beside = (point: Vector3, way: number) =>
    point.clone().addScaledVector(point.clone().sub(center).normalize(), way);
  const [innerStart, innerEnd] = [beside(start, -half), beside(end, -half)];
  const [outerStart, outerEnd] = [beside(start, half), beside(end, half)];
  return join(
    arc(center, innerStart, innerEnd, clockwise),
    arc(center, outerStart, outerEnd, clockwise),
    arc(start, innerStart, outerStart, clockwise),
    arc(end, outerEnd, innerEnd, clockwise),
  );
}
