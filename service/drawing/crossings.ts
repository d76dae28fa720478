// Where one body runs into another there is no edge, but a line is seen all the same.
import { areApart, type Box, boxAround, boxOfTriangle } from '../model/geometry/Box.ts';
import { normalOf, type Triangle, triangles } from '../model/geometry/mesh.ts';
import { cross, dot, minus, placeAll, size, unit, type Vec3, WORLD } from '../model/geometry/vector.ts';
import type { Edge, Placed } from './Body.ts';
import { Cells } from './Cells.ts';
import { chained, type Piece } from './chained.ts';

type Facet = Box & { readonly corners: Triangle; readonly normal: Vec3 };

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
      if (areApart(one, other)) continue;
      const pieces = crossingsOf(facetsIn(one, other), facetsIn(other, one));
      for (const points of chained(pieces))
        edges.push({ points: points.flat(), crossing: [one.placed, other.placed] });
    }
  if (edges.length === 0) return bodies;
  return [...bodies, { body: { faces: [], edges, folds: [], kind: 'open', isClear: false }, frame: WORLD }];
}

/** The triangles of a body, where it stands. */
type Place = Box & {
  readonly placed: Placed;
  readonly faces: readonly { V: Float64Array; I: ArrayLike<number> }[];
};

function placeOf(placed: Placed): Place {
  const faces = placed.body.faces.map(({ mesh: { V, I } }) => ({ V: placeAll(placed.frame, V), I }));
  return { placed, faces, ...boxAround(faces.map(({ V }) => V)) };
}

function facetsIn({ faces }: Place, box: Box): Facet[] {
  const found: Facet[] = [];
  for (const face of faces)
    for (const corners of triangles(face)) {
      const own = boxOfTriangle(corners);
      if (areApart(own, box)) continue;
      const normal = normalOf(corners);
      if (size(normal) > 0) found.push({ ...own, corners, normal: unit(normal) });
    }
  return found;
}

function crossingsOf(ones: readonly Facet[], others: readonly Facet[]): Piece[] {
  const widths = others.map(({ low, high }) => Math.max(high[0] - low[0], high[1] - low[1]));
  const mean = widths.reduce((sum, width) => sum + width, 0) / others.length;
  // The largest triangle touches no more than a thousand squares.
  const largest = widths.reduce((most, width) => Math.max(most, width), 0);
  const cells = new Cells<Facet>(Math.max(mean, largest / 32) || 1);
  for (const other of others) cells.add(other.corners.flat(), other);
  return ones.flatMap(one => {
    const near = new Set<Facet>();
    cells.find(one.corners.flat(), triangles => {
      for (const other of triangles) near.add(other);
      return false;
    });
    return [...near].flatMap(other => {
      if (areApart(one, other) || Math.abs(dot(one.normal, other.normal)) > touching) return [];
      const piece = crossing(one, other);
      return piece ? [piece] : [];
    });
  });
}

/** The piece that two triangles have in common. */
function crossing({ corners }: Facet, { corners: sides, normal }: Facet): Piece | undefined {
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
