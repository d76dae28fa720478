// How pieces of the model lie in the plane of a sketch.
import { Refusal, type Run } from '../commands/command.ts';
import { between, distance, type Vec2 } from '../geometry/flat.ts';
import { dot, type Frame, minus, pointsOf, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { arcThrough, centerOf, circle, line, point, type Shape } from '../sketchShapes/shapes.ts';
import { withTangents } from '../sketchShapes/splines.ts';
import { away } from '../sketchShapes/spots.ts';

const NEAR = 1e-4;

export const inPlane =
  ({ x, y, origin }: Frame) =>
  (at: Vec3): Vec2 => [dot(minus(at, origin), x), dot(minus(at, origin), y)];

/** The simplest shape that passes through a row of points. */
export function fitted(points: readonly Vec2[]): Shape {
  const [first = [0, 0], last = first] = [points[0], points.at(-1)];
  const farthest = (from: Vec2) =>
    points.reduce((far, here) => (distance(here, from) > distance(far, from) ? here : far), from);
  const fits = (shape: Shape) => points.every(here => Math.abs(away(shape, here)) < NEAR);
  const end = farthest(first);
  if (distance(first, end) < NEAR) return point(first);
  const straight = line(farthest(end), end);
  if (fits(straight)) return straight;
  const closed = distance(first, last) < NEAR;
  const part = (share: number) => points[Math.round(share * (points.length - 1))] ?? first;
  const center = centerOf(first, part(1 / 3), part(2 / 3));
  const whole = center && circle(center, distance(center, first));
  if (whole && fits(whole)) return closed ? whole : (arcThrough(first, part(0.5), last) ?? whole);
  const knots = Array.from({ length: closed ? 8 : 9 }, (_, i) => part(i / 8));
  return { kind: 'spline', points: withTangents(knots, closed), closed };
}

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
