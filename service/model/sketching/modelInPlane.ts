// How pieces of the model lie in the plane of a sketch.
import { Refusal, type Run } from '../commands/command.ts';
import { between, type Vec2 } from '../geometry/flat.ts';
import { remembered } from '../geometry/remembered.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  minus,
  pointAt,
  pointsOf,
  size,
  times,
  unit,
  type Vec3,
} from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { fitted, NEAR } from '../sketchShapes/fitted.ts';
import { point, type Shape } from '../sketchShapes/shapes.ts';
import type { Content } from '../state/content.ts';

export const inPlane =
  ({ x, y, origin }: Frame) =>
  (at: Vec3): Vec2 => [dot(minus(at, origin), x), dot(minus(at, origin), y)];

/** How far the faces of the model lie from its origin, at most. */
export const reachOf = remembered((elements: Content['elements']): number => {
  let reach = 0;
  for (const { A } of elements.values()) {
    const { MinCorner = [], MaxCorner = [] } = A?.Geometry?.Box ?? {};
    const corner = Array.from(MaxCorner, (high, i) => Math.max(Math.abs(high), Math.abs(MinCorner[i] ?? 0)));
    reach = Math.max(reach, Math.hypot(...corner));
  }
  return reach;
});

export function elementIn({ document: { content } }: Run, id: number): Plain<'ElementData'> {
  const element = content.elements.get(id);
  if (!element) throw new Refusal('图元不存在');
  return element;
}

const drawnPoints = ({ A, D = [] }: Plain<'ElementData'>): Vec3[] =>
  A?.Point ? pointsOf(A.Point) : D.flatMap(({ V = [] }) => pointsOf(V));

export const projected = (element: Plain<'ElementData'>, frame: Frame): Shape =>
  fitted(withTips(element, frame).map(inPlane(frame)));

/** Seen from its edge, a circle is a line that reaches beyond the points between which it is drawn. */
function withTips(element: Plain<'ElementData'>, frame: Frame): readonly Vec3[] {
  const points = drawnPoints(element);
  const [start, next] = points;
  const { R, CP } = (element.A?.Curve ?? {}) as Plain<'AttributeArcData'>;
  if (!R || !CP || !start || !next) return points;
  const center = pointAt(CP, 0);
  const along = cross(unit(cross(minus(start, center), minus(next, center))), frame.z);
  if (size(along) < 1 - 1e-9) return points;
  const tips = [R, -R].map(way => add(center, times(along, way)));
  return points.flatMap((from, i) => {
    const to = points[i + 1];
    return [from, ...tips.filter(tip => to && dot(minus(from, tip), minus(to, tip)) < 0)];
  });
}

/** The points of an edge in the plane, and how high they lie above it. */
const above = (element: Plain<'ElementData'>, frame: Frame) =>
  drawnPoints(element).map(at => {
    const height = dot(minus(at, frame.origin), frame.z);
    return { at: inPlane(frame)(at), height: Math.abs(height) < NEAR ? 0 : height };
  });

export const liesIn = (frame: Frame, edge: Plain<'ElementData'>): boolean =>
  above(edge, frame).every(({ height }) => height === 0);

/** What an edge has in common with the plane: the places where it passes through, or the whole edge if it lies in it. */
export const sectionOfEdge = (edge: Plain<'ElementData'>, frame: Frame): Shape[] =>
  liesIn(frame, edge) ? [projected(edge, frame)] : piercings(edge, frame).map(point);

/** Where an edge passes through the plane. Of one that lies in it, where it starts. */
export function piercings(element: Plain<'ElementData'>, frame: Frame): Vec2[] {
  const points = above(element, frame);
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    if (to.height === 0) return from?.height === 0 ? [] : [to.at];
    if (!from || from.height * to.height >= 0) return [];
    return [between(from.at, to.at, from.height / (from.height - to.height))];
  });
}
