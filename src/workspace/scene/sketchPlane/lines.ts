// Plane geometry on local sketch points. Crossings and tangent points have z = 0.

import { Line3, Vector3 } from 'three';
import { PointTol } from './tolerances.ts';

function near(a: Vector3, b: Vector3, tolerance: number): boolean {
  return (
    Math.abs(a.x - b.x) < tolerance && Math.abs(a.y - b.y) < tolerance && Math.abs(a.z - b.z) < tolerance
  );
}

export const isEqual = (a: Vector3, b: Vector3) => near(a, b, 1e-4);
export const isEqualPoint = (a: Vector3, b: Vector3) => near(a, b, PointTol);
export const isSamePoint = (points: readonly Vector3[], point: Vector3) =>
  points.some(other => near(other, point, 0.001));

function crossing(a1: Vector3, a2: Vector3, b1: Vector3, b2: Vector3): Vector3 | null {
  const [A, B, C] = [a1.y - a2.y, a2.x - a1.x, a1.x * a2.y - a2.x * a1.y];
  const [D, E, F] = [b1.y - b2.y, b2.x - b1.x, b1.x * b2.y - b2.x * b1.y];
  const det = A * E - D * B;
  return det === 0 ? null : new Vector3((B * F - E * C) / det, (C * D - F * A) / det, 0);
}

/** Where two unbounded lines cross. A line of one point counts only at the other's second end. */
export function computIntersectPnt(a1: Vector3, a2: Vector3, b1: Vector3, b2: Vector3): Vector3 | null {
  if (isEqualPoint(a1, a2)) return isEqualPoint(a1, b2) ? a1.clone() : null;
  if (isEqualPoint(b1, b2)) return isEqualPoint(a2, b1) ? b1.clone() : null;
  return crossing(a1, a2, b1, b2);
}

/** Where an unbounded line crosses the segment b1-b2. Not called yet. */
export function computIntersectPnt2(a1: Vector3, a2: Vector3, b1: Vector3, b2: Vector3): Vector3 | null {
  const point = crossing(a1, a2, b1, b2);
  return point && isPntOnLine(point, b1, b2) ? point : null;
}

/** Whether the point lies in the box around the segment; for points of its line that means on the segment. */
export function isPntOnLine(point: Vector3, a: Vector3, b: Vector3): boolean {
  return (['x', 'y'] as const).every(axis => {
    const value = point[axis];
    const [low, high] = [Math.min(a[axis], b[axis]), Math.max(a[axis], b[axis])];
    return (
      (value > low && value < high) || Math.abs(value - low) < PointTol || Math.abs(value - high) < PointTol
    );
  });
}

/** The foot of the perpendicular from `from` on the unbounded line through `point` along `direction`. */
export function computPerpendPnt(point: Vector3, direction: Vector3, from: Vector3): Vector3 {
  const end = point.clone().addScaledVector(direction, 10);
  return new Line3(point, end).closestPointToPoint(from, false, new Vector3());
}

/** Where the tangents from a point touch a circle: two points, the point itself on the circle, none inside. */
export function computTangentPnts(point: Vector3, centre: Vector3, radius: number): Vector3[] {
  const distance = point.distanceTo(centre);
  if (Math.abs(distance - radius) < PointTol) return [point];
  if (distance < radius) return [];
  const direction = Math.atan2(point.y - centre.y, point.x - centre.x);
  const opening = Math.acos(radius / distance);
  return [direction - opening, direction + opening].map(
    angle => new Vector3(centre.x + radius * Math.cos(angle), centre.y + radius * Math.sin(angle), 0),
  );
}

/**
 * Of the tangents from `point` to the circle, takes the one that passes nearest to `near`, and gives its nearest
 * place. Null if none touches the circle where it is drawn. A line that seems to touch already is moved too: otherwise
 * it would jump once it is bound.
 */
export function computTangentNearPnt(
  point: Vector3,
  centre: Vector3,
  radius: number,
  near: Vector3,
  isDrawn: (touch: Vector3) => boolean = () => true,
): Vector3 | null {
  const feet = computTangentPnts(point, centre, radius)
    .filter(isDrawn)
    .map(touch => {
      const [x, y] = [point.x - centre.x, point.y - centre.y];
      const along = touch === point ? new Vector3(-y, x, 0) : touch.clone().sub(point);
      return computPerpendPnt(point, along, near);
    });
  return feet.sort((a, b) => near.distanceTo(a) - near.distanceTo(b))[0] ?? null;
}

/** The point at the height of `a`, straight above or below `b`. */
export const computHorzonPnt = (a: Vector3, b: Vector3) => new Vector3(b.x, a.y, b.z);
/** The point at the height of `b`, straight above or below `a`. */
export const computVerticalPnt = (a: Vector3, b: Vector3) => new Vector3(a.x, b.y, b.z);

/** The nearest place on a line that leads from point to point. */
export function nearestOnChain(points: readonly Vector3[], to: Vector3): Vector3 | undefined {
  const places = points
    .slice(1)
    .map((end, i) => new Line3(points[i], end).closestPointToPoint(to, true, new Vector3()));
  return places.sort((a, b) => a.distanceTo(to) - b.distanceTo(to))[0];
}
