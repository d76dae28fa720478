// How two faces meet in an edge. Where a rounding begins there is no bend, and a program may have divided one face into two.
import { across, dot, minus, pointAt, print, size, unit, type Vec3 } from '../model/geometry/vector.ts';
import type { Bend, Edge, Face } from './Body.ts';
import { groupsOf } from './groups.ts';

/** Cosine of the angle from which a bend can be seen. Where a face is curved, files are less exact. */
const sharp = { flat: 0.999998, curved: 0.999 };
/** So many flat faces may follow each other with hardly a bend between them. More are a round wall. */
const most = 12;

export function bendOf(points: ArrayLike<number>, one: Face, other: Face): Bend {
  const sides = [0.25, 0.5, 0.75].map(share => {
    const spot = Math.floor((share * points.length) / 3);
    const here = pointAt(points, spot);
    const along = unit(minus(pointAt(points, spot + 1 < points.length / 3 ? spot + 1 : spot - 1), here));
    return [besideEdge(one, here, along), besideEdge(other, here, along)] as const;
  });
  const normals = sides.map(([a, b]) => [a.normal, b.normal] as const);
  const isFlat = sides.flat().every(({ curvature }) => Math.abs(curvature) < 1e-6);
  const isSmooth = normals.every(([a, b]) => dot(a, b) > (isFlat ? sharp.flat : sharp.curved));
  const isDivided = isSmooth && sides.every(([a, b]) => isAlike(a.curvature, b.curvature));
  return {
    faces: [one, other],
    normals,
    kind: isDivided ? 'divided' : isSmooth ? 'smooth' : 'sharp',
    isEven: normals.every(sides =>
      sides.every((normal, side) => dot(normal, normals[0]?.[side] ?? normal) > sharp.curved),
    ),
  };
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

/** Where a program has made a round wall of many planes, the edges between them are none: they divide one face. */
export function withFacets(edges: readonly Edge[]): Edge[] {
  const isSlight = (bend?: Bend): bend is Bend =>
    bend?.kind === 'sharp' && bend.normals.every(([a, b]) => dot(a, b) > sharp.curved);
  const rows = groupsOf(edges.flatMap(({ bend }) => (isSlight(bend) ? [bend.faces] : [])));
  return edges.map(edge =>
    isSlight(edge.bend) && (rows.get(edge.bend.faces[0])?.size ?? 0) > most
      ? { ...edge, bend: { ...edge.bend, kind: 'divided' } }
      : edge,
  );
}

/**
 * Finds the smooth edges that only lead across a rounding: they turn with it from one of its sides to the other, and both
 * sides run on past them.
 */
export function withJoints(edges: readonly Edge[]): Edge[] {
  const smooth = edges.filter(({ bend }) => bend?.kind === 'smooth');
  const met = new Map<string, Vec3[]>();
  for (const { at, away } of smooth.flatMap(endsOf)) met.set(at, [...(met.get(at) ?? []), away]);
  const joints = smooth.filter(edge => {
    const ends = endsOf(edge).map(({ at, away }) => {
      const ways = met.get(at) ?? [];
      const goesOn = (way: Vec3) => ways.some(other => dot(way, other) < -0.8);
      return { isLast: !goesOn(away), isPassed: ways.some(way => dot(way, away) ** 2 < 0.5 && goesOn(way)) };
    });
    return !edge.bend?.isEven && ends.every(({ isPassed }) => isPassed) && ends.some(({ isLast }) => isLast);
  });
  const found = new Set(joints);
  return edges.map(edge =>
    edge.bend && found.has(edge) ? { ...edge, bend: { ...edge.bend, kind: 'joint' } } : edge,
  );
}

/** Where an edge ends, and in which direction it leads from there. */
function endsOf({ points }: Edge) {
  const last = points.length / 3 - 1;
  return [
    [0, 1],
    [last, last - 1],
  ].map(([end = 0, next = 0]) => ({
    at: print(pointAt(points, end)),
    away: unit(minus(pointAt(points, next), pointAt(points, end))),
  }));
}
