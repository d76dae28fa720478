// Shapes that pass through a row of points.
import { add, between, cross, distance, dot, minus, times, type Vec2 } from '../geometry/flat.ts';
import { arcThrough, centerOf, circle, line, point, type Shape } from './shapes.ts';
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

/** A circle seen from aside. It turns by the same angle from each point to the next, which four of them tell. */
function ellipseThrough(points: readonly Vec2[], closed: boolean): Shape | undefined {
  const last = points.length - 1;
  const step = Math.floor(last / 3);
  const [before, here, next, beyond] = [0, step, 2 * step, 3 * step].map(i => points[i]);
  if (last < 4 || !before || !here || !next || !beyond) return undefined;
  const chord = minus(next, here);
  const cosine = (dot(minus(beyond, before), chord) / dot(chord, chord) - 1) / 2;
  const turn = Math.acos(cosine);
  const center = add(here, times(minus(between(before, next), here), 1 / (1 - cosine)));
  const [x, y] = [minus(here, center), times(minus(next, before), 0.5 / Math.sin(turn))];
  const at = (angle: number) => add(center, add(times(x, Math.cos(angle)), times(y, Math.sin(angle))));
  if (!points.every((point, i) => distance(point, at(turn * (i / step - 1))) < NEAR)) return undefined;
  const tip = Math.atan2(2 * dot(x, y), dot(x, x) - dot(y, y)) / 2;
  const [from, to] = [-turn - tip, turn * (last / step - 1) - tip];
  return {
    kind: 'ellipse',
    points: [center, at(tip)],
    size: distance(center, at(tip + Math.PI / 2)),
    ...(!closed && { span: cross(x, y) > 0 ? [from, to] : [-to, -from] }),
  };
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
