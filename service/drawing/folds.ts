// Loose triangles have no faces, so each side between two of them may be an edge or a part of the outline.
import { boxOf, type Triangles } from '../model/geometry/mesh.ts';
import { cross, dot, minus, pointAt, size, times, unit, type Vec3 } from '../model/geometry/vector.ts';

export type Folds = {
  /** Both ends of each side, six numbers. */
  readonly points: Float64Array;
  /**
   * The normals of the triangles that meet there, six numbers. They point out of the bend, also where an open surface looks
   * into it. For an edge that is always seen both are 0.
   */
  readonly normals: Float64Array;
};

/** Cosine of the angle from which a bend is an edge. */
const sharp = 0.88;
const nowhere: Vec3 = [0, 0, 0];

export function foldsOf(mesh: Triangles): Folds {
  const { V, I } = mesh;
  const corner = cornersOf(mesh);
  const open = new Map<number, { normal: Vec3; from: number; to: number }>();
  const [points, normals]: [number[], number[]] = [[], []];
  const add = (from: number, to: number, a: Vec3, b: Vec3) => {
    points.push(...pointAt(V, from), ...pointAt(V, to));
    normals.push(...a, ...b);
  };
  for (let at = 0; at < I.length; at += 3) {
    const places = [0, 1, 2].map(side => corner[I[at + side] ?? 0] ?? 0) as [number, number, number];
    // Where a round surface ends in a point, triangles have lost a side.
    if (new Set(places).size < 3) continue;
    const normal = normalOf(places.map(place => pointAt(V, place)) as [Vec3, Vec3, Vec3]);
    for (const [from, to] of [
      [places[0], places[1]],
      [places[1], places[2]],
      [places[2], places[0]],
    ] as const) {
      const key = Math.min(from, to) * V.length + Math.max(from, to);
      const side = open.get(key);
      if (!side) open.set(key, { normal, from, to });
      else {
        open.delete(key);
        // A triangle as thin as a needle looks nowhere.
        if (size(side.normal) === 0 || size(normal) === 0) continue;
        const inward = cross(normal, minus(pointAt(V, to), pointAt(V, from)));
        if (dot(side.normal, normal) < sharp) add(from, to, nowhere, nowhere);
        else if (dot(side.normal, inward) <= 0) add(from, to, side.normal, normal);
        else add(from, to, times(side.normal, -1), times(normal, -1));
      }
    }
  }
  for (const { normal, from, to } of open.values()) if (size(normal) > 0) add(from, to, nowhere, nowhere);
  return { points: Float64Array.from(points), normals: Float64Array.from(normals) };
}

/**
 * Where corners lie at the same place, the number of the first stands for all of them. Files round each by itself, so they
 * are looked for up to half a cell away, also where a border runs between them.
 */
function cornersOf({ V }: Triangles): Uint32Array {
  const { MinCorner, MaxCorner } = boxOf(V);
  const cells = 1e4 / Math.max(...MaxCorner.map((high, axis) => high - (MinCorner[axis] ?? 0)));
  const known = new Map<number, number>();
  const cellOf = (place: number, aside: readonly number[]) =>
    aside.reduce(
      (cell, off, axis) =>
        cell * 2 ** 14 + Math.floor(((V[3 * place + axis] ?? 0) - (MinCorner[axis] ?? 0)) * cells + off),
      0,
    );
  return Uint32Array.from({ length: V.length / 3 }, (_, place) => {
    for (const aside of around) {
      const first = known.get(cellOf(place, aside));
      if (first !== undefined) return first;
    }
    known.set(cellOf(place, [0, 0, 0]), place);
    return place;
  });
}
const around = [-0.5, 0.5].flatMap(x => [-0.5, 0.5].flatMap(y => [-0.5, 0.5].map(z => [x, y, z])));

function normalOf([a, b, c]: [Vec3, Vec3, Vec3]): Vec3 {
  const [one, other] = [minus(b, a), minus(c, a)];
  const area = cross(one, other);
  return size(area) < 1e-5 * Math.max(dot(one, one), dot(other, other)) ? times(area, 0) : unit(area);
}
