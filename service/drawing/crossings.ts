// Where one body runs into another there is no edge, but a line is seen all the same.
import { boxOf } from '../model/mesh.ts';
import { cross, dot, minus, pointAt, size, unit, type Vec3, WORLD } from '../model/vector.ts';
import type { Edge, Placed } from './Body.ts';
import { Cells } from './Cells.ts';
import { chained, type Piece } from './chained.ts';
import { moved } from './viewLines.ts';

type Box = { readonly low: Vec3; readonly high: Vec3 };
type Triangle = Box & { readonly corners: readonly [Vec3, Vec3, Vec3]; readonly normal: Vec3 };

/** Cosine of the angle below which two surfaces touch rather than cross, as a bolt and its hole do. */
const touching = 0.97;

/** The bodies with one more that holds these lines. */
export function withCrossings(bodies: readonly Placed[]): readonly Placed[] {
  const places = bodies.map(placeOf).sort((a, b) => a.low[0] - b.low[0]);
  const edges: Edge[] = [];
  for (const [i, one] of places.entries())
    for (let at = i + 1; at < places.length; at += 1) {
      const other = places[at];
      if (!other || other.low[0] > one.high[0]) break;
      if (isApart(one, other)) continue;
      const pieces = crossingsOf(trianglesIn(one, other), trianglesIn(other, one));
      for (const points of chained(pieces)) edges.push({ points: points.flat(), isCrossing: true });
    }
  if (edges.length === 0) return bodies;
  return [...bodies, { body: { faces: [], edges, folds: [], kind: 'open' }, frame: WORLD }];
}

const isApart = ({ low, high }: Box, other: Box): boolean =>
  other.low[0] > high[0] ||
  other.high[0] < low[0] ||
  other.low[1] > high[1] ||
  other.high[1] < low[1] ||
  other.low[2] > high[2] ||
  other.high[2] < low[2];

/** The triangles of a body, where it stands. */
type Place = Box & { readonly faces: readonly { points: Float64Array; I: ArrayLike<number> }[] };

function placeOf({ body, frame }: Placed): Place {
  const faces = body.faces.map(({ mesh: { V, I } }) => ({ points: moved(V, frame), I }));
  const { MinCorner, MaxCorner } = boxOf(faces.flatMap(({ points }) => Object.values(boxOf(points)).flat()));
  return { faces, low: pointAt(MinCorner, 0), high: pointAt(MaxCorner, 0) };
}

function trianglesIn({ faces }: Place, box: Box): Triangle[] {
  const found: Triangle[] = [];
  for (const { points, I } of faces)
    for (let at = 0; at < I.length; at += 3) {
      const corners = [0, 1, 2].map(i => pointAt(points, I[at + i] ?? 0)) as [Vec3, Vec3, Vec3];
      const own = boxAround(corners);
      if (isApart(own, box)) continue;
      const area = cross(minus(corners[1], corners[0]), minus(corners[2], corners[0]));
      if (size(area) > 0) found.push({ ...own, corners, normal: unit(area) });
    }
  return found;
}

const boxAround = ([a, b, c]: readonly [Vec3, Vec3, Vec3]): Box => ({
  low: [Math.min(a[0], b[0], c[0]), Math.min(a[1], b[1], c[1]), Math.min(a[2], b[2], c[2])],
  high: [Math.max(a[0], b[0], c[0]), Math.max(a[1], b[1], c[1]), Math.max(a[2], b[2], c[2])],
});

function crossingsOf(ones: readonly Triangle[], others: readonly Triangle[]): Piece[] {
  const widths = others.map(({ low, high }) => Math.max(high[0] - low[0], high[1] - low[1]));
  const mean = widths.reduce((sum, width) => sum + width, 0) / others.length;
  // The largest triangle touches no more than a thousand squares.
  const largest = widths.reduce((most, width) => Math.max(most, width), 0);
  const cells = new Cells<Triangle>(Math.max(mean, largest / 32) || 1);
  for (const other of others) cells.add(other.corners.flat(), other);
  return ones.flatMap(one => {
    const near = new Set<Triangle>();
    cells.find(one.corners.flat(), triangles => {
      for (const other of triangles) near.add(other);
      return false;
    });
    return [...near].flatMap(other => {
      if (isApart(one, other) || Math.abs(dot(one.normal, other.normal)) > touching) return [];
      const piece = crossing(one, other);
      return piece ? [piece] : [];
    });
  });
}

/** The piece that two triangles have in common. */
function crossing({ corners }: Triangle, { corners: sides, normal }: Triangle): Piece | undefined {
  const heights = corners.map(corner => dot(minus(corner, sides[0]), normal));
  // One that only touches the other's plane doesn't run into it.
  if (Math.min(...heights) > -1e-6 || Math.max(...heights) < 1e-6) return undefined;
  const ends = corners.flatMap((from, i) => {
    const [to, here, there] = [corners[(i + 1) % 3] ?? from, heights[i] ?? 0, heights[(i + 1) % 3] ?? 0];
    return here < 0 === there < 0 ? [] : [along(from, to, here / (here - there))];
  });
  const [start, end] = ends;
  if (!start || !end) return undefined;
  let [first, last] = [0, 1];
  for (const [i, side] of sides.entries()) {
    const inward = cross(normal, minus(sides[(i + 1) % 3] ?? side, side));
    const [atStart, atEnd] = [dot(minus(start, side), inward), dot(minus(end, side), inward)];
    if (atStart < 0 && atEnd < 0) return undefined;
    if (atStart < 0) first = Math.max(first, atStart / (atStart - atEnd));
    else if (atEnd < 0) last = Math.min(last, atStart / (atStart - atEnd));
  }
  return first < last ? [along(start, end, first), along(start, end, last)] : undefined;
}

const along = (from: Vec3, to: Vec3, share: number): Vec3 => [
  from[0] + (to[0] - from[0]) * share,
  from[1] + (to[1] - from[1]) * share,
  from[2] + (to[2] - from[2]) * share,
];
