// The outline at a distance from a chain of curves, as an offset draws it.
// The copies of all curves, one after the other, enclose an area that runs over itself wherever there is no room for them. Only
// what borders on its inside belongs to the outline.
import { distance, FULL, size } from '../../geometry/flat.ts';
import { pointBeside } from '../../sketchShapes/beside.ts';
import { crossings, ownCrossings, part } from '../../sketchShapes/crossings.ts';
import {
  type Arc,
  at,
  circle,
  isClosed,
  type Line,
  lengthOf,
  nearest,
  roundOf,
  type Shape,
} from '../../sketchShapes/shapes.ts';
import { away } from '../../sketchShapes/spots.ts';
import { areaOf, type Chain, pointsAlong } from './chains.ts';
import { strokesOf, turnsAround } from './turns.ts';
import { type Leg, wayBeside } from './wayBeside.ts';

type Reach = readonly [from: number, to: number];
type Piece = { readonly leg: Leg; readonly reach: Reach };

export type Copy = Pick<Leg, 'shape' | 'step' | 'aside' | 'isRound'> & { readonly isCut: boolean };

/** From end to end, and a little more: an end that only nearly lies on another curve isn't where they cross. */
const WHOLE: Reach = [-1e-9, 1 + 1e-9];

/** A leg between the others that cross it. */
function piecesOf(leg: Leg, way: readonly Leg[]): Piece[] {
  if (leg.role === 'path') return [{ leg, reach: [0, 1] }];
  const others = way.filter(other => other !== leg && other.role !== 'path');
  const crossed = others.flatMap(({ shape }) => crossings(leg.shape, shape, WHOLE, WHOLE));
  const cuts = [...crossed.map(({ here }) => here), ...ownCrossings(leg.shape)]
    .filter(here => here > 1e-6 && here < 1 - 1e-6)
    .sort((a, b) => a - b);
  return [0, ...cuts].map((from, i) => ({ leg, reach: [from, cuts[i] ?? 1] }));
}

/** A bent curve that is copied too far inside comes out on its other side, and nearer. */
function isTooNear({ leg: { shape, step, aside }, reach: [from, to] }: Piece): boolean {
  if (shape.kind !== 'spline') return false;
  const middle = at(shape, (from + to) / 2);
  const place = Math.min(Math.max(nearest(step.curve, middle), 0), 1);
  return distance(at(step.curve, place), middle) < 0.9 * Math.abs(aside);
}

/** What wasn't cut in the end is one again, also where a closed curve begins. */
function joined(pieces: readonly Piece[]): Piece[] {
  const all: Piece[] = [];
  for (const piece of pieces) {
    const last = all.at(-1);
    if (last?.leg !== piece.leg || last.reach[1] !== piece.reach[0]) all.push(piece);
    else all[all.length - 1] = { ...piece, reach: [last.reach[0], piece.reach[1]] };
  }
  const [first, last] = [all[0], all.at(-1)];
  if (!first || !last || first === last || !isClosed(first.leg.shape)) return all;
  if (first.reach[0] > 0 || last.reach[1] < 1) return all;
  return [...all.slice(1, -1), { ...last, reach: [last.reach[0], 1 + first.reach[1]] }];
}

function copyOf({ leg, reach }: Piece): Copy {
  const isCut = reach[0] > 0 || reach[1] < 1;
  return { ...leg, isCut, shape: isCut ? part(leg.shape, ...reach) : leg.shape };
}

/** Where a line or an arc begins and ends on another one that it shares places with. Two ways lead there around a circle. */
function reachOn(a: Line | Arc, b: Shape, around: number): Reach | undefined {
  const [from = 0, to = 0] = [0, 1].map(t => nearest(a, at(b, t)));
  const length = lengthOf(b) / lengthOf(a);
  const reaches: Reach[] =
    a.kind === 'line'
      ? [[Math.min(from, to), Math.max(from, to)]]
      : [from - around, from, from + around].map(start => [start, start + length]);
  return reaches.find(([start, end]) => start < 1 - 1e-6 && end > 1e-6);
}

/** Both together, if they are lines or arcs that lie on each other. */
function merged(a: Shape, b: Shape): Shape | undefined {
  if (a.kind !== b.kind || (a.kind !== 'line' && a.kind !== 'arc')) return undefined;
  if ([0, 0.5, 1].some(t => Math.abs(away(a, at(b, t))) > 1e-6)) return undefined;
  const round = roundOf(a);
  const around = round ? FULL / round.sweep : Infinity;
  const reach = reachOn(a, b, around);
  if (!reach) return undefined;
  const [from, to] = [Math.min(0, reach[0]), Math.max(1, reach[1])];
  return round && to - from > around - 1e-6 ? circle(round.center, size(round.x)) : part(a, from, to);
}

/** Where a gap has closed, the copies on both sides of it may lie on each other. */
function withoutDoubles(copies: readonly Copy[]): Copy[] {
  const all: Copy[] = [];
  for (const copy of copies) {
    const i = all.findIndex(({ shape }) => merged(shape, copy.shape));
    const other = all[i];
    const shape = other && merged(other.shape, copy.shape);
    if (shape) all[i] = { ...other, shape };
    else all.push(copy);
  }
  return all;
}

export function besideChain(chain: Chain, aside: number): Copy[] {
  const way = wayBeside(chain, aside);
  const pieces = way.flatMap(leg => piecesOf(leg, way));
  const outline = pieces.flatMap(({ leg, reach }) => strokesOf(leg.shape, reach, leg.backward));
  const inside = chain.closed && areaOf(pointsAlong(chain.steps)) < 0 ? -1 : 1;
  const turnsAt = ({ leg, reach: [from, to] }: Piece, side: number) => {
    const toLeft = leg.backward ? -side : side;
    return inside * turnsAround(outline, pointBeside(leg.shape, 1e-8 * toLeft, (from + to) / 2));
  };
  const isBorder = (piece: Piece) => turnsAt(piece, inside) > 0 && turnsAt(piece, -inside) <= 0;
  const kept = pieces.filter(piece => piece.leg.role === 'outline' && isBorder(piece) && !isTooNear(piece));
  const copies = withoutDoubles(joined(kept).map(copyOf));
  // An open chain was followed from its other end.
  return chain.closed || aside < 0 ? copies : copies.reverse();
}
