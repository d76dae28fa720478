// The outlines around what the curves of a sketch enclose, however they lie on each other or cross.
import { angleOf, distance, FULL, minus, size, type Vec2, wrapped } from '../../geometry/flat.ts';
import { at, isClosed, polyline, slopeAt } from '../../sketchShapes/shapes.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { areaOf, near } from './chains.ts';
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

/** What is left without the curves that lead away from all others. */
function enclosing(curves: readonly SketchCurve[]): readonly SketchCurve[] {
  const meeting = beginnings(bothWays(curves.map(curve => ({ curve, from: 0, to: 1 }))));
  const left = curves.filter(curve => [0, 1].every(end => meeting(at(curve, end)).length > 1));
  return left.length === curves.length ? curves : enclosing(left);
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

/**
 * Around everything that curves enclose together. Lines that only divide an area, or lead through one, change nothing.
 * Taking the leftmost way wherever pieces meet leads around each area between them, and at last around all from outside.
 */
export function outlinesAround(curves: readonly SketchCurve[]): Vec2[][] {
  const open = curves.filter(curve => curve.kind !== 'point' && !isClosed(curve));
  const pieces = cutAtCrossings([...curves.filter(isClosed), ...enclosing(open)]);
  const isWhole = ({ curve, from, to }: Piece) => isClosed(curve) && to - from === 1;
  const ways = bothWays(pieces.filter(piece => !isWhole(piece)));
  const beginningAt = beginnings(ways);
  const next = (piece: Piece): Piece | undefined => {
    const back = reversed(piece);
    const meeting = beginningAt(startOf(back));
    const ahead = Math.min(...meeting.map(way => distance(startOf(way), middleOf(way)))) / 20;
    const turn = (way: Piece) => wrapped(heading(back, ahead) - heading(way, ahead)) || FULL;
    return meeting.sort((a, b) => turn(a) - turn(b))[0];
  };
  const left = new Set(ways);
  const around = ways.flatMap(first => {
    const outline: Vec2[] = [];
    for (let way: Piece | undefined = first; way && left.delete(way); way = next(way))
      outline.push(...drawn(way));
    return areaOf(outline) < -1e-6 ? [outline] : [];
  });
  return [...pieces.filter(isWhole).map(drawn), ...around];
}
