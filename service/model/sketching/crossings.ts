// Where curves cross, and what is left of them when they are cut there.
import { add, cross, distance, FULL, minus, times, type Vec2 } from '../sketches/flat.ts';
import {
  arc,
  at,
  isClosed,
  line,
  nearest,
  polyline,
  roundOf,
  type Shape,
  slopeAt,
} from '../sketches/shapes.ts';

type Crossing = { readonly at: Vec2; readonly here: number; readonly there: number };
type Reach = readonly [number, number];

const NEAR = 1e-6;
/** The place where curves only touch is known less exactly. */
export const TOUCHING = 1e-3;
const FAR = 1e5;

/** How much longer a curve could be: lines go on forever, arcs until they close. */
function spare(shape: Shape): number {
  if (shape.kind === 'line') return FAR / distance(...shape.points);
  const round = roundOf(shape);
  return round ? FULL / round.sweep - 1 : 0;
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

/**
 * Ends of one curve that lie on the other. Where the two only touch, the pieces in which they are drawn needn't cross.
 */
function touchingEnds(a: Shape, b: Shape): Crossing[] {
  const ends = (shape: Shape) => (isClosed(shape) ? [] : [0, 1]);
  const meets = ({ here, there }: Omit<Crossing, 'at'>) =>
    distance(at(a, here), at(b, there)) < TOUCHING ? [{ at: at(a, here), here, there }] : [];
  return [
    ...ends(b).flatMap(there => meets({ here: nearest(a, at(b, there)), there })),
    ...ends(a).flatMap(here => meets({ here, there: nearest(b, at(a, here)) })),
  ];
}

/** In the order along the first curve. */
export function crossings(
  a: Shape,
  b: Shape,
  reachOfA: Reach = [0, 1],
  reachOfB: Reach = [0, 1],
): Crossing[] {
  if (a.kind === 'point' || b.kind === 'point' || reachOfA[0] === reachOfA[1]) return [];
  const [ours, theirs] = [polyline(a, reachOfA), polyline(b, reachOfB)];
  const within = (t: number, [from, to]: Reach) => t > from - NEAR && t < to + NEAR;
  const isWithin = ({ here, there }: Crossing) => within(here, reachOfA) && within(there, reachOfB);
  const found: Crossing[] = [];
  const take = (crossing: Crossing | undefined) => {
    if (crossing && isWithin(crossing) && !found.some(other => distance(other.at, crossing.at) < TOUCHING))
      found.push(crossing);
  };
  touchingEnds(a, b).forEach(take);
  const place = ([from, to]: Reach, i: number, count: number) => from + ((to - from) * i) / (count - 1);
  for (let i = 1; i < ours.length; i += 1)
    for (let j = 1; j < theirs.length; j += 1) {
      const shares = meeting(ours[i - 1], ours[i], theirs[j - 1], theirs[j]);
      if (!shares) continue;
      take(
        refined(a, b, [
          place(reachOfA, i - 1 + shares[0], ours.length),
          place(reachOfB, j - 1 + shares[1], theirs.length),
        ]),
      );
    }
  return found.sort((one, other) => one.here - other.here);
}

/** How far along two pieces their crossing lies. Curves bend away from their pieces: a near miss counts. */
function meeting(a: Vec2 = [0, 0], b: Vec2 = a, c: Vec2 = a, d: Vec2 = a): Reach | undefined {
  const [along, across, gap] = [minus(b, a), minus(d, c), minus(c, a)];
  const turn = cross(along, across);
  if (turn === 0) return undefined;
  const shares = [cross(gap, across) / turn, cross(gap, along) / turn] as const;
  return shares.every(share => share > -0.1 && share < 1.1) ? shares : undefined;
}

/** The piece between two places. Beyond its ends a curve is made longer. */
export function part(shape: Shape, from: number, to: number): Shape {
  if (shape.kind === 'point') return shape;
  if (shape.kind === 'line') return line(at(shape, from), at(shape, to));
  const round = roundOf(shape);
  if (!round) return partOfSpline(shape, from, to);
  if (shape.kind !== 'ellipse') return arc(round.center, at(shape, from), at(shape, to));
  return { ...shape, span: [round.from + from * round.sweep, round.from + to * round.sweep] };
}

function partOfSpline(shape: Shape, from: number, to: number): Shape {
  const pieces = shape.kind === 'spline' ? shape.points.length - (shape.closed ? 2 : 3) : 8;
  const knots = Array.from({ length: pieces + 1 }, (_, i) => i / pieces);
  const places = [from, ...knots.filter(t => t > from + NEAR && t < to - NEAR), to];
  const tip = (t: number, neighbour = t) => add(at(shape, t), times(slopeAt(shape, t), (neighbour - t) / 3));
  return {
    kind: 'spline',
    points: [tip(from, places[1]), ...places.map(t => at(shape, t)), tip(to, places.at(-2))],
  };
}
