// Shapes that pass through a row of points.
import { add, cross, distance, dot, FULL, minus, toward, type Vec2, wrapped } from '../geometry/flat.ts';
import {
  arcThrough,
  at,
  centerOf,
  circle,
  type Ellipse,
  line,
  point,
  type Round,
  roundOf,
  type Shape,
} from './shapes.ts';
import { throughPoints, withTangents } from './splines.ts';
import { away } from './spots.ts';

export const NEAR = 1e-4;
/** How far a shape may pass by points that lie on no line, circle or ellipse. */
const CLOSE = 0.01;

/** The simplest shape that passes through a row of points. */
export function fitted(points: readonly Vec2[]): Shape {
  const [first = [0, 0], last = first] = [points[0], points.at(-1)];
  const farthest = (from: Vec2) =>
    points.reduce((far, here) => (distance(here, from) > distance(far, from) ? here : far), from);
  const fits = (shape: Shape, off = NEAR) => points.every(here => Math.abs(away(shape, here)) < off);
  const end = farthest(first);
  if (distance(first, end) < NEAR) return point(first);
  const straight = line(farthest(end), end);
  if (fits(straight)) return straight;
  const closed = distance(first, last) < NEAR;
  const part = (share: number) => points[Math.round(share * (points.length - 1))] ?? first;
  const center = centerOf(first, part(1 / 3), part(2 / 3));
  const whole = center && circle(center, distance(center, first));
  if (whole && fits(whole)) return closed ? whole : (arcThrough(first, part(0.5), last) ?? whole);
  const ellipse = ellipseThrough(points, closed);
  if (ellipse) return ellipse;
  return fits(straight, CLOSE) ? straight : splineThrough(points, closed);
}

/** A circle seen from aside. Five points decide it, and the others tell whether it is one. */
function ellipseThrough(points: readonly Vec2[], closed: boolean): Shape | undefined {
  if (points.length < 7) return undefined;
  const part = (share: number) => points[Math.round(share * (points.length - 1))] ?? [0, 0];
  const whole = ellipseOf([0, 0.2, 0.4, 0.6, 0.8].map(part) as unknown as Five);
  if (!whole) return undefined;
  const { center, x, y } = roundOf(whole) as Round;
  const angleAt = (here: Vec2) => {
    const way = minus(here, center);
    return Math.atan2(dot(way, y) / dot(y, y), dot(way, x) / dot(x, x));
  };
  const isOff = (here: Vec2) => distance(at(whole, angleAt(here) / FULL), here) > NEAR;
  if (points.some(isOff)) return undefined;
  if (closed) return whole;
  const [from, via, to] = [0, 0.5, 1].map(share => angleAt(part(share))) as [number, number, number];
  const isTurned = wrapped(via - from) > wrapped(to - from);
  const [start, sweep] = isTurned ? [to, wrapped(from - to)] : [from, wrapped(to - from)];
  return { ...whole, span: [start, start + sweep] };
}

type Five = readonly [Vec2, Vec2, Vec2, Vec2, Vec2];

/** The ellipse through five points. Two pairs of lines through four of them are mixed so that the fifth lies on the curve, too. */
function ellipseOf([a, b, c, d, e]: Five): Ellipse | undefined {
  const pairs = [
    [a, b, c, d],
    [a, c, b, d],
  ] as const;
  const [one, other] = pairs.map(([from, to, start, end]) => {
    const [[p, q, r], [s, t, u]] = [lineThrough(from, to, e), lineThrough(start, end, e)];
    // Of x², xy, y², x, y and 1, counted from the fifth point.
    return [p * s, p * t + q * s, q * t, p * u + r * s, q * u + r * t, r * u];
  }) as [number[], number[]];
  const [xx = 0, xy = 0, yy = 0, x = 0, y = 0] = one.map(
    (value, i) => value * (other[5] ?? 0) - (other[i] ?? 0) * (one[5] ?? 0),
  );
  const bend = 4 * xx * yy - xy * xy;
  if (bend <= 0) return undefined;
  const middle: Vec2 = [(xy * y - 2 * yy * x) / bend, (xy * x - 2 * xx * y) / bend];
  const height = -(x * middle[0] + y * middle[1]) / 2;
  const tip = Math.atan2(xy, xx - yy) / 2;
  const halfAxis = (angle: number) => {
    const [u, v] = toward(angle);
    return Math.sqrt(height / (xx * u * u + xy * u * v + yy * v * v));
  };
  const center = add(e, middle);
  const [long, size] = [halfAxis(tip), halfAxis(tip + Math.PI / 2)];
  return long > 0 && size > 0
    ? { kind: 'ellipse', points: [center, add(center, toward(tip, long))], size }
    : undefined;
}

/** What is zero on a line: so many times x and y, and a number. Both are counted from a third point. */
function lineThrough(from: Vec2, to: Vec2, origin: Vec2): readonly [number, number, number] {
  const [x, y] = minus(to, from);
  return [-y, x, cross(minus(from, origin), minus(to, origin))];
}

/** It has more knots only where it would miss the points between them. */
function splineThrough(points: readonly Vec2[], closed: boolean, places = eighthsOf(points)): Shape {
  const knots = points.filter((_, i) => places.includes(i));
  const through = withTangents(closed ? knots.slice(0, -1) : knots, closed);
  const more = throughPoints(through, closed).flatMap((piece, i) => {
    const [from = 0, to = 0] = places.slice(i);
    const isMissed = (here: Vec2) => Math.abs(away({ kind: 'control', points: piece }, here)) > CLOSE;
    return points.slice(from + 1, to).some(isMissed) ? Math.round((from + to) / 2) : [];
  });
  if (more.length === 0) return { kind: 'spline', points: through, closed };
  return splineThrough(
    points,
    closed,
    [...places, ...more].sort((a, b) => a - b),
  );
}

/** Points may be fewer than that. */
const eighthsOf = ({ length }: readonly Vec2[]): readonly number[] => [
  ...new Set(Array.from({ length: 9 }, (_, i) => Math.round((i * (length - 1)) / 8))),
];
