// How pieces of the model lie in the plane of a sketch.
import { Refusal, type Run } from '../commands/command.ts';
import { between, type Vec2 } from '../geometry/flat.ts';
import { dot, type Frame, minus, pointsOf, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { fitted, NEAR } from '../sketchShapes/fitted.ts';
import type { Shape } from '../sketchShapes/shapes.ts';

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

/** Where an edge passes through the plane. Of one that lies in it, where it starts. */
export function piercings(element: Plain<'ElementData'>, frame: Frame): Vec2[] {
  const points = drawnPoints(element).map(at => {
    const height = dot(minus(at, frame.origin), frame.z);
    return { at: inPlane(frame)(at), height: Math.abs(height) < NEAR ? 0 : height };
  });
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    if (to.height === 0) return from?.height === 0 ? [] : [to.at];
    if (!from || from.height * to.height >= 0) return [];
    return [between(from.at, to.at, from.height / (from.height - to.height))];
  });
}
