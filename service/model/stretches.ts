import type { Plain } from './records.ts';
import { cross, dot, minus, pointAt, pointsOf, size, unit, type Vec3 } from './vector.ts';

export type Surface = (Plain<'PlaneSurfaceData'> & Plain<'CylSurfaceData'>) | undefined;

/** How far a point may lie off, in millimetres. */
const tolerance = 1e-3;

/** Whether a face through these points is still a plane, or a wall of the same cylinder. */
export function stretches(surface: Surface, V: readonly number[]): boolean {
  const points = pointsOf(V);
  if (surface?.Norm) return areInPlane(points);
  const { Axis, Origin, Radius } = surface ?? {};
  if (!Axis || !Origin || !Radius) return false;
  const [axis, origin] = [pointAt(Axis, 0), pointAt(Origin, 0)];
  return points.every(point => Math.abs(size(cross(minus(point, origin), axis)) - Radius) < tolerance);
}

function areInPlane(points: readonly Vec3[]): boolean {
  const [start] = points;
  if (!start) return true;
  const far = farthest(points, point => size(minus(point, start)));
  const line = unit(minus(far, start));
  const off = (point: Vec3) => cross(line, minus(point, start));
  const normal = unit(off(farthest(points, point => size(off(point)))));
  return points.every(point => Math.abs(dot(minus(point, start), normal)) < tolerance);
}

const farthest = (points: readonly Vec3[], measure: (point: Vec3) => number): Vec3 =>
  points.reduce((best, point) => (measure(point) > measure(best) ? point : best));
