// Where curves cross, and what is left of them when they are cut there.
import { add, between, cross, distance, FULL, minus, times, type Vec2 } from '../geometry/flat.ts';
import { isSimple, meetings, placesOf } from './courses.ts';
import {
  arc,
  at,
  countOf,
  isClosed,
  lengthOf,
  line,
  nearest,
  polyline,
  type Round,
  roundOf,
  type Shape,
  type Spline,
  slopeAt,
} from './shapes.ts';
import { partOfBezier } from './splines.ts';
import { asideOf } from './spots.ts';

export type Crossing = { readonly at: Vec2; readonly here: number; readonly there: number };
type Reach = readonly [number, number];

const NEAR = 1e-6;
/** The place where curves only touch is known less exactly. */
export const TOUCHING = 1e-3;
const FAR = 1e5;

/** How much longer a curve could be: lines go on forever, and so does an arc, unless it closes before. */
function spare(shape: Shape): number {
  const round = roundOf(shape);
  if (shape.kind !== 'line' && !round) return 0;
  const forever = FAR / lengthOf(shape);
  return round ? Math.min(forever, FULL / round.sweep - 1) : forever;
}

/** The whole curve as if it had no ends. */
export function endless(shape: Shape): Reach {
  const more = spare(shape) / (shape.kind === 'line' ? 1 : 2);
  return [-more, 1 + more];
}

export const beyond = (shape: Shape, end: 0 | 1): Reach =>
  end === 0 ? [-spare(shape), 0] : [1, 1 + spare(shape)];

/** From a crossing of two drawn pieces to that of the curves themselves. */
function refined(a: Shape, b: Shape, start: Reach): Crossing | undefined {
  let [here, there] = start;
  for (let round = 0; round < 20; round += 1) {
    const gap = minus(at(b, there), at(a, here));
    const [along, across] = [slopeAt(a, here), slopeAt(b, there)];
    const turn = cross(along, across);
    if (Math.hypot(...gap) < 1e-11 || turn === 0) break;
    here += cross(gap, across) / turn;
    there += cross(gap, along) / turn;
  }
  const point = at(a, here);
  return distance(point, at(b, there)) < NEAR ? { at: point, here, there } : undefined;
}

/** On a closed curve, what lies before the start lies before the end. */
function placeOn(shape: Shape, to: Vec2): number {
  const place = nearest(shape, to);
  return isClosed(shape) ? place - Math.floor(place) : place;
}

/** Ends of the second curve that lie on the first. A circle also touches it at the place nearest to its centre. */
function touching(a: Shape, b: Shape, reachOfB: Reach): Reach[] {
  const gap = ([here, there]: Reach) => distance(at(a, here), at(b, there));
  // Where the curve runs on past its end, it crosses the other one near by instead.
  const ends = isClosed(b) ? [] : reachOfB.filter(end => end === 0 || end === 1);
  const found = ends
    .map((there): Reach => [placeOn(a, at(b, there)), there])
    .filter(end => gap(end) < TOUCHING);
  if (b.kind !== 'circle' && b.kind !== 'arc') return found;
  const nearestToCenter = placeOn(a, b.points[0]);
  const touch: Reach = [nearestToCenter, placeOn(b, at(a, nearestToCenter))];
  return gap(touch) < NEAR ? [...found, touch] : found;
}

/** In the order along the first curve. */
export function crossings(
  a: Shape,
  b: Shape,
  reachOfA: Reach = [0, 1],
  reachOfB: Reach = [0, 1],
): Crossing[] {
  if (a.kind === 'point' || b.kind === 'point' || reachOfA[0] === reachOfA[1]) return [];
  const within = (t: number, [from, to]: Reach) => t > from - NEAR && t < to + NEAR;
  const isWithin = ({ here, there }: Crossing) => within(here, reachOfA) && within(there, reachOfB);
  const found: Crossing[] = [];
  const take = (crossing: Crossing | undefined) => {
    if (crossing && isWithin(crossing) && !found.some(other => distance(other.at, crossing.at) < TOUCHING))
      found.push(crossing);
  };
  const isKnown = isSimple(a) && isSimple(b);
  if (isKnown)
    for (const at of meetings(a, b))
      for (const here of placesOf(a, at)) for (const there of placesOf(b, at)) take({ at, here, there });
  // Where two curves only touch, the pieces in which they are drawn needn't cross.
  const touches = [
    ...touching(a, b, reachOfB),
    ...touching(b, a, reachOfA).map(([there, here]): Reach => [here, there]),
  ];
  for (const [here, there] of touches) take({ at: at(a, here), here, there });
  if (!isKnown) for (const start of drawnCrossings(a, b, reachOfA, reachOfB)) take(refined(a, b, start));
  return found.sort((one, other) => one.here - other.here);
}

/** Where a curve crosses itself. Each crossing is passed twice. */
export function ownCrossings(curve: Shape): number[] {
  if (curve.kind !== 'spline' && curve.kind !== 'control') return [];
  return drawnCrossings(curve, curve, [0, 1], [0, 1]).flatMap(([from, to]) => {
    // A closed curve ends where it begins, and doesn't cross itself there.
    if (from >= to || (isClosed(curve) && to - from > 1 - NEAR)) return [];
    const crossing = refined(curve, curve, [from, to]);
    const isTwice =
      crossing && distance(at(curve, (crossing.here + crossing.there) / 2), crossing.at) > TOUCHING;
    return isTwice ? [crossing.here, crossing.there] : [];
  });
}

/** A piece in which a curve is drawn. */
type Chord = { readonly from: Vec2; readonly along: Vec2; readonly middle: Vec2; readonly length: number };

const chordsOf = (shape: Shape, reach: Reach): Chord[] =>
  polyline(shape, reach).flatMap((from, i, all) => {
    const to = all[i + 1];
    return to
      ? [{ from, along: minus(to, from), middle: between(from, to), length: distance(from, to) }]
      : [];
  });

/** Where the pieces cross in which two curves are drawn. */
function drawnCrossings(a: Shape, b: Shape, reachOfA: Reach, reachOfB: Reach): Reach[] {
  const [ours, theirs] = [chordsOf(a, reachOfA), chordsOf(b, reachOfB)];
  const place = ([from, to]: Reach, i: number, count: number) => from + ((to - from) * i) / count;
  const found: Reach[] = [];
  for (const [i, one] of ours.entries())
    for (const [j, other] of theirs.entries()) {
      const shares = meeting(one, other);
      if (shares)
        found.push([
          place(reachOfA, i + shares[0], ours.length),
          place(reachOfB, j + shares[1], theirs.length),
        ]);
    }
  return found;
}

/**
 * How far along two pieces their crossing lies. Curves bend away from their pieces, and a line that touches one may miss
 * them by an eighth of their length: a near miss counts.
 */
function meeting(a: Chord, b: Chord): Reach | undefined {
  // Most pieces lie far apart.
  const farthest = 0.7 * (a.length + b.length);
  if (Math.abs(a.middle[0] - b.middle[0]) > farthest || Math.abs(a.middle[1] - b.middle[1]) > farthest)
    return undefined;
  const [turn, gap] = [cross(a.along, b.along), minus(b.from, a.from)];
  if (turn === 0) return undefined;
  const shares = [cross(gap, b.along) / turn, cross(gap, a.along) / turn] as const;
  return shares.every(share => share > -0.2 && share < 1.2) ? shares : undefined;
}

/** The piece between two places. Beyond its ends a curve is made longer. */
export function part(shape: Shape, from: number, to: number): Shape {
  if (shape.kind === 'point') return shape;
  if (shape.kind === 'line') return line(at(shape, from), at(shape, to));
  if (shape.kind === 'control') return { ...shape, points: partOfBezier(shape.points, from, to) };
  if (shape.kind === 'spline') return partOfSpline(shape, from, to);
  const round = roundOf(shape) as Round;
  if (shape.kind !== 'ellipse') return arc(round.center, at(shape, from), at(shape, to));
  return { ...shape, span: [round.from + from * round.sweep, round.from + to * round.sweep] };
}

function partOfSpline(spline: Spline, from: number, to: number): Shape {
  const pieces = countOf(spline);
  // A part of a closed one may lead past its start or its end.
  const knots = Array.from({ length: 3 * pieces }, (_, i) => i / pieces - 1);
  return through(spline, [from, ...knots.filter(t => t > from + NEAR && t < to - NEAR), to]);
}

/** Through places on a spline, and through some between them where it would leave the spline so far that it shows. */
function through(spline: Spline, places: readonly number[]): Shape {
  const tip = (t = 0, next = t) => add(at(spline, t), times(slopeAt(spline, t), (next - t) / 3));
  const [first, last] = [tip(places[0], places[1]), tip(places.at(-1), places.at(-2))];
  const part: Shape = { kind: 'spline', points: [first, ...places.map(t => at(spline, t)), last] };
  const middles = places.slice(1).map((next, i) => ((places[i] ?? next) + next) / 2);
  const most = lengthOf(spline) / 2000;
  const missed = middles.filter((t, i) => {
    const [here, there] = [(i + 0.5) / middles.length, at(spline, t)];
    // Ahead of a sharp bend nothing is aside.
    return Math.abs(asideOf(part, here, there)) > most || distance(at(part, here), there) > 4 * most;
  });
  if (missed.length === 0 || places.length > 40) return part;
  return through(
    spline,
    [...places, ...missed].sort((a, b) => a - b),
  );
}
