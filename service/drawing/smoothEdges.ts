// Edges without a bend: where a rounding begins, or where a program has divided a face. The latter are seen only where the
// face turns away from the viewer, as at the parting line of a moulded part.
import { across, dot, minus, pointAt, size, unit, type Vec3 } from '../model/vector.ts';
import type { Face, SmoothEdge } from './Body.ts';

/** Cosine of the angle from which a bend can be seen. */
const sharp = 0.999;

/** Of an edge between two faces. One with a bend is none. */
export function smoothEdge(points: ArrayLike<number>, one: Face, other: Face): SmoothEdge | undefined {
  const spots = [0.25, 0.5, 0.75].map(share => Math.floor((share * points.length) / 3));
  const sides = spots.map(spot => {
    const here = pointAt(points, spot);
    const along = unit(minus(pointAt(points, spot + 1 < points.length / 3 ? spot + 1 : spot - 1), here));
    return [besideEdge(one, here, along), besideEdge(other, here, along)] as const;
  });
  if (!sides.every(([a, b]) => dot(a.normal, b.normal) > sharp)) return undefined;
  const isDivided = sides.every(([a, b]) => isAlike(a.curvature, b.curvature));
  const along = curvatureAlong(
    points,
    spots,
    sides.map(([a]) => a.normal),
  );
  const isRung = sides.every(ends => ends.every(({ curvature }) => Math.abs(curvature) < 1.5 * along));
  return { normals: sides.map(([a, b]) => [a.normal, b.normal]), isDivided, isRung };
}

/** How much the faces turn on the way from the first of the spots to the last. */
function curvatureAlong(
  points: ArrayLike<number>,
  spots: readonly number[],
  normals: readonly Vec3[],
): number {
  const [from, to] = [pointAt(points, spots[0] ?? 0), pointAt(points, spots.at(-1) ?? 0)];
  return size(minus(normals.at(-1) ?? to, normals[0] ?? from)) / (size(minus(to, from)) || Infinity);
}

const isAlike = (a: number, b: number) => Math.abs(a - b) <= 0.5 * Math.max(Math.abs(a), Math.abs(b)) + 1e-6;

/** The normal of a face at its edge, and how it turns away from there. */
function besideEdge({ mesh: { V, N, I }, isRound }: Face, [x, y, z]: Vec3, along: Vec3) {
  if (!isRound) return { normal: pointAt(N, 0), curvature: 0 };
  let [nearest, least] = [0, Infinity];
  for (let at = 0; at < V.length; at += 3) {
    const away = ((V[at] ?? 0) - x) ** 2 + ((V[at + 1] ?? 0) - y) ** 2 + ((V[at + 2] ?? 0) - z) ** 2;
    if (away < least) [nearest, least] = [at / 3, away];
  }
  const [here, normal] = [pointAt(V, nearest), pointAt(N, nearest)];
  let [curvature, straightest] = [0, 0];
  for (let at = 0; at < I.length; at += 3) {
    if (I[at] !== nearest && I[at + 1] !== nearest && I[at + 2] !== nearest) continue;
    for (const corner of [I[at] ?? 0, I[at + 1] ?? 0, I[at + 2] ?? 0]) {
      const way = minus(pointAt(V, corner), here);
      const away = size(across(along, way)) / (size(way) || 1);
      if (away <= straightest) continue;
      straightest = away;
      curvature = dot(minus(pointAt(N, corner), normal), way) / dot(way, way);
    }
  }
  return { normal, curvature };
}
