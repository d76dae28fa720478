// How pieces of the model lie in the plane of a sketch.
import { Refusal, type Run } from '../commands/command.ts';
import { between, type Vec2 } from '../geometry/flat.ts';
import { dot, type Frame, minus, pointsOf, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { fitted, NEAR } from '../sketchShapes/fitted.ts';
import { point, type Shape } from '../sketchShapes/shapes.ts';

export const inPlane =
  ({ x, y, origin }: Frame) =>
  (at: Vec3): Vec2 => [dot(minus(at, origin), x), dot(minus(at, origin), y)];

export function elementIn({ document: { content } }: Run, id: number): Plain<'ElementData'> {
  const element = content.elements.get(id);
  if (!element) throw new Refusal('图元不存在');
  return element;
}

const drawnPoints = ({ A, D = [] }: Plain<'ElementData'>): Vec3[] =>
  A?.Point ? pointsOf(A.Point) : D.flatMap(({ V = [] }) => pointsOf(V));

export const projected = (element: Plain<'ElementData'>, frame: Frame): Shape =>
  fitted(drawnPoints(element).map(inPlane(frame)));

/** Where an edge passes through the plane. */
export function pierced(element: Plain<'ElementData'>, frame: Frame): Shape {
  const points = drawnPoints(element).map(at => ({
    at: inPlane(frame)(at),
    height: dot(minus(at, frame.origin), frame.z),
  }));
  for (const [i, to] of points.entries()) {
    const from = points[i - 1] ?? to;
    if (Math.abs(to.height) < NEAR) return point(to.at);
    if (from.height * to.height < 0)
      return point(between(from.at, to.at, from.height / (from.height - to.height)));
  }
  throw new Refusal('所选图元不穿过草图平面');
}
