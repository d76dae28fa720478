// What a sketch can hold. A place on a curve goes by a number: 0 is its start, 1 its end, and beyond them it runs on.
import {
  add,
  angleOf,
  between,
  cross,
  distance,
  dot,
  FULL,
  left,
  minus,
  size,
  times,
  unit,
  type Vec2,
  wrapped,
} from '../geometry/flat.ts';
import { bezier, type Pieces, slopeOfBezier, throughPoints } from './splines.ts';

export type Shape =
  | { readonly kind: 'point'; readonly points: readonly [at: Vec2] }
  | { readonly kind: 'line'; readonly points: readonly [from: Vec2, to: Vec2] }
  | { readonly kind: 'circle'; readonly points: readonly [center: Vec2]; readonly size: number }
  /** It runs counter-clockwise. */
  | { readonly kind: 'arc'; readonly points: readonly [center: Vec2, from: Vec2, to: Vec2] }
  /** The tip of one half-axis and the length of the other. One that was cut has the angles of its ends. */
  | {
      readonly kind: 'ellipse';
      readonly points: readonly [center: Vec2, tip: Vec2];
      readonly size: number;
      readonly span?: readonly [number, number];
    }
  /** It passes through all its points but the first and the last: those are the tips of its tangents. */
  | { readonly kind: 'spline'; readonly points: readonly Vec2[]; readonly closed?: boolean }
  /** Its points pull it. It begins at the first and ends at the last. */
  | { readonly kind: 'control'; readonly points: readonly Vec2[] };

/** A shape, or the point of it that a constraint binds. */
export type Spot = { readonly shape: Shape; readonly snap: number; readonly knot?: number | undefined };

export type Line = Extract<Shape, { kind: 'line' }>;
export type Arc = Extract<Shape, { kind: 'arc' }>;
export type Ellipse = Extract<Shape, { kind: 'ellipse' }>;
export type Spline = Extract<Shape, { kind: 'spline' }>;

export const point = (at: Vec2): Shape => ({ kind: 'point', points: [at] });
export const line = (from: Vec2, to: Vec2): Line => ({ kind: 'line', points: [from, to] });
export const circle = (center: Vec2, radius: number): Shape => ({
  kind: 'circle',
  points: [center],
  size: radius,
});
export const arc = (center: Vec2, from: Vec2, to: Vec2): Shape => ({
  kind: 'arc',
  points: [center, from, to],
});

/** The centre of the circle through three points, unless they lie on a line. */
export function centerOf(a: Vec2, b: Vec2, c: Vec2): Vec2 | undefined {
  const [one, other] = [minus(b, a), minus(c, a)];
  const turn = 2 * cross(one, other);
  if (Math.abs(turn) < 1e-9) return undefined;
  const [far, wide] = [dot(one, one), dot(other, other)];
  return add(a, times([other[1] * far - one[1] * wide, one[0] * wide - other[0] * far], 1 / turn));
}

export function arcThrough(from: Vec2, via: Vec2, to: Vec2): Shape | undefined {
  const center = centerOf(from, via, to);
  if (!center) return undefined;
  return cross(minus(to, from), minus(via, from)) < 0 ? arc(center, from, to) : arc(center, to, from);
}

/** Circles, arcs and ellipses: the half-axes and the part of the turn that is drawn. */
export type Round = { center: Vec2; x: Vec2; y: Vec2; from: number; sweep: number };

export function roundOf(shape: Shape): Round | undefined {
  if (shape.kind === 'circle') {
    const radius = shape.size;
    return { center: shape.points[0], x: [radius, 0], y: [0, radius], from: 0, sweep: FULL };
  }
  if (shape.kind === 'arc') {
    const [center, start, end] = shape.points;
    const radius = distance(center, start);
    const from = angleOf(minus(start, center));
    const sweep = wrapped(angleOf(minus(end, center)) - from);
    return { center, x: [radius, 0], y: [0, radius], from, sweep };
  }
  if (shape.kind !== 'ellipse') return undefined;
  const [center, tip] = shape.points;
  const [from, to] = shape.span ?? [0, FULL];
  const x = minus(tip, center);
  return { center, x, y: times(left(unit(x)), shape.size), from, sweep: to - from };
}

/** How many pieces lie between the points of a spline. */
export const countOf = ({ points, closed }: Spline): number => points.length - (closed ? 2 : 3);

/** Splines as pieces of degree three. Reading one point after the other mustn't find them anew each time. */
const known = new WeakMap<readonly Vec2[], Pieces>();

function piecesOf(shape: Extract<Shape, { kind: 'spline' | 'control' }>): Pieces {
  if (shape.kind === 'control') return [shape.points];
  const pieces = known.get(shape.points) ?? throughPoints(shape.points, shape.closed);
  known.set(shape.points, pieces);
  return pieces;
}

function pieceAt(shape: Extract<Shape, { kind: 'spline' | 'control' }>, t: number) {
  const pieces = piecesOf(shape);
  const way = (isClosed(shape) ? t - Math.floor(t) : t) * pieces.length;
  const i = Math.min(Math.max(Math.floor(way), 0), pieces.length - 1);
  return { piece: pieces[i] ?? [], count: pieces.length, share: way - i };
}

export function at(shape: Shape, t: number): Vec2 {
  if (shape.kind === 'point') return shape.points[0];
  if (shape.kind === 'line') return between(...shape.points, t);
  if (shape.kind === 'spline' || shape.kind === 'control') {
    const { piece, share } = pieceAt(shape, t);
    return bezier(piece, share);
  }
  const { center, x, y, from, sweep } = roundOf(shape) as Round;
  const angle = from + t * sweep;
  return add(center, add(times(x, Math.cos(angle)), times(y, Math.sin(angle))));
}

/** How the point moves on with the number. */
export function slopeAt(shape: Shape, t: number): Vec2 {
  if (shape.kind === 'point') return [0, 0];
  if (shape.kind === 'line') return minus(shape.points[1], shape.points[0]);
  if (shape.kind === 'spline' || shape.kind === 'control') {
    const { piece, count, share } = pieceAt(shape, t);
    return times(slopeOfBezier(piece, share), count);
  }
  const { x, y, from, sweep } = roundOf(shape) as Round;
  const angle = from + t * sweep;
  return times(add(times(x, -Math.sin(angle)), times(y, Math.cos(angle))), sweep);
}

export const isClosed = (shape: Shape): boolean =>
  shape.kind === 'circle' ||
  (shape.kind === 'ellipse' && !shape.span) ||
  (shape.kind === 'spline' && shape.closed === true);

/** Into how many straight pieces it is cut to be drawn. */
function fineness(shape: Shape): number {
  if (shape.kind === 'line') return 1;
  const round = roundOf(shape);
  if (round) return Math.max(8, Math.ceil((round.sweep / FULL) * 64));
  return 12 * (shape.points.length - 1);
}

export function polyline(shape: Shape, [from, to]: readonly [number, number] = [0, 1]): Vec2[] {
  const pieces = shape.kind === 'line' ? 1 : Math.ceil(fineness(shape) * (to - from));
  return Array.from({ length: pieces + 1 }, (_, i) => at(shape, from + ((to - from) * i) / pieces));
}

export function lengthOf(shape: Shape): number {
  const round = shape.kind === 'ellipse' ? undefined : roundOf(shape);
  if (round) return size(round.x) * round.sweep;
  const pieces = fineness(shape);
  const paceAt = (i: number) => size(slopeAt(shape, i / pieces));
  let length = 0;
  // By Simpson's rule: the chords of an ellipse are shorter by what its user can read.
  for (let i = 0; i < pieces; i += 1)
    length += (paceAt(i) + 4 * paceAt(i + 0.5) + paceAt(i + 1)) / (6 * pieces);
  return length;
}

/** The place nearest to a point. */
export function nearest(shape: Shape, to: Vec2): number {
  if (shape.kind === 'line') {
    const along = slopeAt(shape, 0);
    return dot(minus(to, shape.points[0]), along) / (dot(along, along) || 1);
  }
  const points = polyline(shape);
  let [t, least] = [0, Infinity];
  // Between its points, too: where two parts of a curve run close by, the nearest point may be one of the other part.
  for (const [i, end] of points.entries()) {
    const from = points[i - 1] ?? end;
    const along = minus(end, from);
    const share = Math.min(Math.max(dot(minus(to, from), along) / (dot(along, along) || 1), 0), 1);
    const gap = distance(add(from, times(along, share)), to);
    if (gap < least) [t, least] = [Math.max(i - 1 + share, 0) / Math.max(points.length - 1, 1), gap];
  }
  const ahead = (t: number) => dot(minus(to, at(shape, t)), slopeAt(shape, t));
  for (let round = 0; round < 12; round += 1) {
    const [slope, here] = [slopeAt(shape, t), ahead(t)];
    // Seen from far outside, a bent curve turns away, so less of the way is left than along a straight line.
    const pace = (here - ahead(t + 1e-6)) / 1e-6;
    t += here / (Math.max(pace, dot(slope, slope) / 10) || 1);
  }
  return t;
}

/** The shape carried elsewhere without a change of size. A mirrored arc runs the other way round. */
export function carried<T extends Shape>(shape: T, move: (at: Vec2) => Vec2, mirrored = false): T {
  const points = shape.points.map(move);
  if (!mirrored) return { ...shape, points };
  if (shape.kind === 'arc') return { ...shape, points: [points[0], points[2], points[1]] };
  if (shape.kind !== 'ellipse' || !shape.span) return { ...shape, points };
  return { ...shape, points, span: [-shape.span[1], -shape.span[0]] };
}
