// The outlines around what the curves of a sketch enclose, however they lie on each other or cross.
import {
  add,
  angleOf,
  distance,
  FULL,
  left,
  minus,
  size,
  times,
  type Vec2,
  wrapped,
} from '../../geometry/flat.ts';
import { at, isClosed, polyline, slopeAt } from '../../sketchShapes/shapes.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { areaOf, contains, near } from './chains.ts';
import { cutAtCrossings, type Piece } from './cutAtCrossings.ts';

const reversed = ({ curve, from, to }: Piece): Piece => ({ curve, from: to, to: from });
const startOf = ({ curve, from }: Piece): Vec2 => at(curve, from);

/** Finds the pieces that begin at a place, sorted by columns of the plane so that only those near by are compared. */
function beginnings(pieces: readonly Piece[]): (place: Vec2) => Piece[] {
  const columns = new Map<number, Piece[]>();
  for (const piece of pieces) {
    const column = Math.round(startOf(piece)[0]);
    const known = columns.get(column);
    if (known) known.push(piece);
    else columns.set(column, [piece]);
  }
  return place =>
    [...new Set([place[0] - 0.001, place[0] + 0.001].map(Math.round))]
      .flatMap(column => columns.get(column) ?? [])
      .filter(piece => near(startOf(piece), place));
}

const bothWays = (pieces: readonly Piece[]): Piece[] => pieces.flatMap(piece => [piece, reversed(piece)]);

/** What is left without the pieces that lead away from all others. */
function enclosing(pieces: readonly Piece[]): readonly Piece[] {
  const meeting = beginnings(bothWays(pieces));
  const kept = pieces.filter(({ curve, from, to }) =>
    [from, to].every(end => meeting(at(curve, end)).length > 1),
  );
  return kept.length === pieces.length ? pieces : enclosing(kept);
}

/** Without its end, where the next piece begins. */
function drawn({ curve, from, to }: Piece): Vec2[] {
  const points = polyline(curve, [Math.min(from, to), Math.max(from, to)]);
  return (from < to ? points : points.reverse()).slice(0, -1);
}

const middleOf = ({ curve, from, to }: Piece): Vec2 => at(curve, (from + to) / 2);

/** The direction in which a piece begins, a little along the curve: those of two that touch differ only there. */
function heading({ curve, from, to }: Piece, ahead: number): number {
  const step = (Math.sign(to - from) * ahead) / (size(slopeAt(curve, from)) || 1);
  return angleOf(minus(at(curve, from + step), at(curve, from)));
}

const isWhole = ({ curve, from, to }: Piece) => isClosed(curve) && to - from === 1;

type Tour = { readonly ways: readonly Piece[]; readonly outline: readonly Vec2[] };

/**
 * Taking the leftmost way wherever pieces meet leads around each area between them, counter-clockwise, and at last around all
 * from outside.
 */
function toursAlong(pieces: readonly Piece[]): Tour[] {
  const all = bothWays(pieces.filter(piece => !isWhole(piece)));
  const beginningAt = beginnings(all);
  const next = (piece: Piece): Piece | undefined => {
    const back = reversed(piece);
    const meeting = beginningAt(startOf(back));
    const ahead = Math.min(...meeting.map(way => distance(startOf(way), middleOf(way)))) / 20;
    const turn = (way: Piece) => wrapped(heading(back, ahead) - heading(way, ahead)) || FULL;
    return meeting.sort((a, b) => turn(a) - turn(b))[0];
  };
  const unused = new Set(all);
  return all.flatMap(first => {
    const ways: Piece[] = [];
    for (let way: Piece | undefined = first; way && unused.delete(way); way = next(way)) ways.push(way);
    return ways.length > 0 ? [{ ways, outline: ways.flatMap(drawn) }] : [];
  });
}

/** Just to the left of the middle of a piece. */
function besideMiddle(piece: Piece): Vec2 {
  const way = times(slopeAt(piece.curve, (piece.from + piece.to) / 2), piece.to - piece.from);
  return add(middleOf(piece), times(left(way), 1e-3));
}

/**
 * Around everything that curves enclose together, and what others enclose beside it that only lean against it, as a tab does.
 * Lines that only divide an area, or lead through one, change nothing.
 */
export function outlinesAround(curves: readonly SketchCurve[]): (readonly Vec2[])[] {
  const pieces = curves.filter(({ kind }) => kind !== 'point').map(curve => ({ curve, from: 0, to: 1 }));
  // Closed curves, and chains without a loose end.
  const firm = new Set([...pieces.filter(isWhole), ...enclosing(pieces.filter(piece => !isWhole(piece)))]);
  const cut = cutAtCrossings([...firm].map(({ curve }) => curve));
  const around = toursAlong(cut).filter(({ outline }) => areaOf(outline) < -1e-6);
  const outlines = [...cut.filter(isWhole).map(drawn), ...around.map(({ outline }) => outline)];
  // Chains with a loose end, which may lie somewhere on another curve.
  const leaning = new Set(pieces.filter(piece => !firm.has(piece)).map(({ curve }) => curve));
  if (leaning.size === 0) return outlines;
  const isBeside = ({ ways, outline }: Tour) => {
    const own = ways.find(({ curve }) => leaning.has(curve));
    return own && areaOf(outline) > 1e-6 && !outlines.some(other => contains(other, besideMiddle(own)));
  };
  // What leaning chains enclose outside those outlines.
  const beside = toursAlong(enclosing(cutAtCrossings(pieces.map(({ curve }) => curve)))).filter(isBeside);
  return [...outlines, ...beside.map(({ outline }) => outline)];
}
