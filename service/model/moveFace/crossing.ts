// Whether a face that has moved runs through another one away from its edges, as a pin that grows into a lid.
// It mustn't end up on it, either: on its back nothing is left between them, and on its front the body has been turned inside out.
import { Triangle as Flat, Vector3 } from 'three';
import { areApart, type Box, boxAround, boxOfTriangle } from '../geometry/Box.ts';
import { type Mesh, normalOf, type Triangle, triangles } from '../geometry/mesh.ts';
import { remembered } from '../geometry/remembered.ts';
import { add, cross, dot, minus, size, times, type Vec3 } from '../geometry/vector.ts';

type Piece = Box & { readonly corners: Triangle };

/** In millimetres. Faces may touch along a line. */
const depth = 1e-3;

const boxOf = remembered((mesh: Mesh) => boxAround([mesh.V]));

/** From left to right. */
const piecesOf = remembered((mesh: Mesh) =>
  Array.from(triangles(mesh), (corners): Piece => ({ corners, ...boxOfTriangle(corners) })).sort(
    (a, b) => a.low[0] - b.low[0],
  ),
);

export function areCrossing(a: Mesh, b: Mesh): boolean {
  const box = boxOf(a);
  if (areApart(box, boxOf(b), depth)) return false;
  const near = piecesOf(b).filter(piece => !areApart(piece, box, depth));
  const widest = near.reduce((most, { low, high }) => Math.max(most, high[0] - low[0]), 0);
  const reach = widest + depth;
  let start = 0;
  return piecesOf(a).some(piece => {
    // Both lists go from left to right, so what has been left behind doesn't come back.
    while (start < near.length && (near[start]?.low[0] ?? 0) < piece.low[0] - reach) start += 1;
    for (let i = start; i < near.length; i += 1) {
      const beside = near[i];
      if (!beside || beside.low[0] > piece.high[0] + depth) return false;
      if (areApart(piece, beside, depth)) continue;
      const [here, there] = [piece.corners, beside.corners];
      if (isPierced(here, there) || isPierced(there, here) || areOnEachOther(here, there)) return true;
    }
    return false;
  });
}

/** The chords of a round edge lie a little beside it. */
const chordGap = 0.1;

export function isOnFace(mesh: Mesh, point: Vec3): boolean {
  const spot = { low: point, high: point };
  if (areApart(boxOf(mesh), spot, chordGap)) return false;
  const at = new Vector3(...point);
  return piecesOf(mesh).some(piece => {
    if (areApart(piece, spot, chordGap)) return false;
    const [a, b, c] = piece.corners.map(corner => new Vector3(...corner));
    return new Flat(a, b, c).closestPointToPoint(at, new Vector3()).distanceTo(at) < chordGap;
  });
}

/** Whether a side of the second triangle goes through the first one. */
function isPierced([a, b, c]: Triangle, [d, e, f]: Triangle): boolean {
  const normal = normalOf([a, b, c]);
  const limit = depth * size(normal);
  const [up, middle, down] = [dot(minus(d, a), normal), dot(minus(e, a), normal), dot(minus(f, a), normal)];
  const isThrough = (from: Vec3, start: number, to: Vec3, end: number) => {
    if (start * end >= 0 || Math.min(Math.abs(start), Math.abs(end)) < limit) return false;
    const spot = add(from, times(minus(to, from), start / (start - end)));
    const isInside = (near: Vec3, far: Vec3) => {
      const way = cross(normal, minus(far, near));
      return dot(minus(spot, near), way) > depth * size(way);
    };
    return isInside(a, b) && isInside(b, c) && isInside(c, a);
  };
  return isThrough(d, up, e, middle) || isThrough(e, middle, f, down) || isThrough(f, down, d, up);
}

/** Whether both lie in one plane and overlap. */
function areOnEachOther(one: Triangle, other: Triangle): boolean {
  const [up, down] = [normalOf(one), normalOf(other)];
  if (Math.abs(dot(up, down)) <= 0.99999 * size(up) * size(down)) return false;
  if (other.some(point => Math.abs(dot(minus(point, one[0]), up)) > depth * size(up))) return false;
  return !isBeside(one, up, other) && !isBeside(other, down, one);
}

/** Whether a side of the triangle leaves all the points outside. */
const isBeside = (triangle: Triangle, normal: Vec3, points: Triangle): boolean =>
  triangle.some((from, i) => {
    const way = cross(normal, minus(triangle[(i + 1) % 3] ?? from, from));
    return points.every(point => dot(minus(point, from), way) < depth * size(way));
  });
