// Triangles of one face, and what a modelling kernel knows of them.
import { add, cross, dot, minus, pointAt, size, type Vec3 } from './vector.ts';

/** Points and their normals, three numbers each, and the three corners of each triangle. */
export type Triangles = {
  readonly V: ArrayLike<number>;
  readonly N: ArrayLike<number>;
  readonly I: ArrayLike<number>;
};
/** Figures that are known better than the drawn triangles tell. Only bodies have more than an area. */
export type Exact = { readonly area: number; readonly volume?: number; readonly center?: Vec3 };

export type Mesh = { V: number[]; N: number[]; I: number[]; TE?: number[] };

export type Triangle = readonly [Vec3, Vec3, Vec3];

export function* triangles({ V, I }: Pick<Triangles, 'V' | 'I'>): Generator<Triangle> {
  for (let at = 0; at < I.length; at += 3)
    yield [pointAt(V, I[at] ?? 0), pointAt(V, I[at + 1] ?? 0), pointAt(V, I[at + 2] ?? 0)];
}

/** Turns the triangles so that their front is the side to which the normals point. */
export function orient(mesh: Mesh): Mesh {
  const I = [...mesh.I];
  let at = 0;
  for (const triangle of triangles(mesh)) {
    const normals = [0, 1, 2].map(corner => pointAt(mesh.N, mesh.I[at + corner] ?? 0)) as [Vec3, Vec3, Vec3];
    if (dot(normalOf(triangle), add(add(normals[0], normals[1]), normals[2])) < 0)
      [I[at + 1], I[at + 2]] = [mesh.I[at + 2] ?? 0, mesh.I[at + 1] ?? 0];
    at += 3;
  }
  return { ...mesh, I };
}

/** Its length is twice the triangle's area. */
export const normalOf = ([a, b, c]: Triangle): Vec3 => cross(minus(b, a), minus(c, a));

export function areaOf(mesh: Pick<Triangles, 'V' | 'I'>): number {
  let area = 0;
  for (const triangle of triangles(mesh)) area += size(normalOf(triangle)) / 2;
  return area;
}

/** In the form in which messages carry it. Whoever works with boxes finds another one in `Box.ts`. */
export function boxOf(V: ArrayLike<number>): { MinCorner: number[]; MaxCorner: number[] } {
  const box = { MinCorner: [Infinity, Infinity, Infinity], MaxCorner: [-Infinity, -Infinity, -Infinity] };
  for (let at = 0; at < V.length; at += 1) {
    const [axis, value] = [at % 3, V[at] ?? 0];
    box.MinCorner[axis] = Math.min(box.MinCorner[axis] ?? value, value);
    box.MaxCorner[axis] = Math.max(box.MaxCorner[axis] ?? value, value);
  }
  return box;
}

/** The volume that a closed surface encloses. It is positive when the triangles look outward. */
export function volumeOf(mesh: Pick<Triangles, 'V' | 'I'>): number {
  let volume = 0;
  for (const [a, b, c] of triangles(mesh)) volume += dot(a, cross(b, c)) / 6;
  return volume;
}
