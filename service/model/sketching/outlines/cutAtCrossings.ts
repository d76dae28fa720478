// Curves as the pieces between the places where they meet.
import { cross, unit, type Vec2 } from '../../geometry/flat.ts';
import { areApart, type Box, boxOf } from '../../sketchShapes/boxes.ts';
import { type Crossing, crossings } from '../../sketchShapes/crossings.ts';
import { at, isClosed, lengthOf, nearest, polyline, type Shape, slopeAt } from '../../sketchShapes/shapes.ts';
import { away } from '../../sketchShapes/spots.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { near } from './chains.ts';

/** What lies between two places on a curve. */
export type Piece = { readonly curve: SketchCurve; readonly from: number; readonly to: number };

type Drawn = { readonly curve: SketchCurve; readonly points: readonly Vec2[]; readonly box: Box };

const drawn = (curve: SketchCurve): Drawn => {
  const points = polyline(curve);
  // Bends lead a little beyond the pieces in which they are drawn.
  return { curve, points, box: boxOf(points, lengthOf(curve) / 200) };
};

/** A large outline is near few of the holes in its box. */
const passes = ({ points }: Drawn, box: Box): boolean =>
  points.some((to, i) => !areApart(boxOf([points[i - 1] ?? to, to]), box));

const mayMeet = (a: Drawn, b: Drawn): boolean =>
  !areApart(a.box, b.box) && passes(a, b.box) && passes(b, a.box);

const isEnd = (curve: Shape, place: Vec2): boolean =>
  !isClosed(curve) && (near(at(curve, 0), place) || near(at(curve, 1), place));

/** Where one of two curves crosses the other or ends on it. Those that only touch lead past each other. */
const divides = (a: Shape, b: Shape, { at, here, there }: Crossing): boolean =>
  isEnd(a, at) || isEnd(b, at) || Math.abs(cross(unit(slopeAt(a, here)), unit(slopeAt(b, there)))) > 1e-3;

function piecesOf(curve: SketchCurve, cuts: readonly number[]): Piece[] {
  const places = cuts
    .filter(place => !isEnd(curve, at(curve, place)))
    .sort((a, b) => a - b)
    .filter((place, i, all) => i === 0 || !near(at(curve, place), at(curve, all[i - 1] ?? 0)));
  const [first = 0] = places;
  if (places.length < (isClosed(curve) ? 2 : 1)) return [{ curve, from: 0, to: 1 }];
  const ends = isClosed(curve) ? [...places, first + 1] : [0, ...places, 1];
  return ends.slice(1).map((to, i) => ({ curve, from: ends[i] ?? 0, to }));
}

const liesOn = ({ curve, from, to }: Piece, other: Shape): boolean =>
  [0.3, 0.7].every(share => {
    const point = at(curve, from + (to - from) * share);
    if (Math.abs(away(other, point)) > 1e-4) return false;
    const place = nearest(other, point);
    return isClosed(other) || (place > 0 && place < 1);
  });

/** Where curves lie on each other, one piece stands for all. */
export function cutAtCrossings(curves: readonly SketchCurve[]): Piece[] {
  const all = curves.map(drawn);
  const cuts = all.map((): number[] => []);
  const met = all.map((one, i) => {
    const earlier = all.slice(0, i).filter(other => mayMeet(one, other));
    for (const other of earlier)
      for (const crossing of crossings(one.curve, other.curve))
        if (divides(one.curve, other.curve, crossing)) {
          cuts[i]?.push(crossing.here);
          cuts[all.indexOf(other)]?.push(crossing.there);
        }
    return earlier;
  });
  return curves.flatMap((curve, i) =>
    piecesOf(curve, cuts[i] ?? []).filter(piece => !met[i]?.some(other => liesOn(piece, other.curve))),
  );
}
