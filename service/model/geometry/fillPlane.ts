// Triangles for a plane face between its edges.
import { ShapeUtils, Vector2 } from 'three';
import { fillRims, openPlaces, type Rim } from './fillRims.ts';
import { areaOf, type Mesh, type Triangles } from './mesh.ts';
import { dot, minus, planeAxes, size, type Vec3 } from './vector.ts';

/** The edges around a face, or around a hole in it, in any order. */
export type Loop = readonly (readonly Vec3[])[];

/**
 * A hole that reaches a hair beyond the rim would be filled. Then holes are made smaller by these shares of their size, one
 * after the other, until they stay open.
 */
const shares = [1e-6, 1e-4, 1e-2];

export function fillPlane(normal: Vec3, loops: readonly Loop[]): Mesh | undefined {
  const rims = rimsOf(normal, loops);
  const [outer, ...holes] = rims.map(({ flat }) => flat);
  if (!outer) return undefined;
  const points = rims.map(rim => rim.points);
  const plain = filled(normal, points, [outer, ...holes]);
  if (holes.length === 0 || fits(plain, rims)) return plain;
  for (const share of shares) {
    const mesh = filled(normal, points, [outer, ...holes.map(hole => drawnIn(hole, share))]);
    if (fits(mesh, rims)) return mesh;
  }
  return plain;
}

/** Whether the triangles of a plane face cover what lies between its edges, and no hole. */
export const isFilled = (mesh: Triangles, normal: Vec3, loops: readonly Loop[]): boolean =>
  fits(mesh, rimsOf(normal, loops));

type FoundRim = { readonly points: readonly Vec3[]; readonly flat: Rim; readonly area: number };

/** The outer one comes first. */
function rimsOf(normal: Vec3, loops: readonly Loop[]): FoundRim[] {
  const rims = loops.map(loop => {
    const points = chained(loop);
    const flat = inPlane(normal, points);
    return { points, flat, area: Math.abs(ShapeUtils.area(flat)) };
  });
  return rims.filter(({ points }) => points.length > 2).sort((a, b) => b.area - a.area);
}

/** Triangles and rims have nearly the same points, so even the smallest hole shows in the area. */
function fits(mesh: Triangles, rims: readonly FoundRim[]): boolean {
  const [outer = 0, ...holes] = rims.map(({ area }) => area);
  const area = holes.reduce((rest, hole) => rest - hole, outer);
  return Math.abs(areaOf(mesh) - area) < 0.05 * Math.min(outer, ...holes);
}

function drawnIn(hole: Rim, share: number): Rim {
  const middle = hole.reduce((sum, point) => sum.add(point), new Vector2()).divideScalar(hole.length);
  return hole.map(point => point.clone().lerp(middle, share));
}

function filled(normal: Vec3, rims: readonly (readonly Vec3[])[], flat: readonly Rim[]): Mesh {
  const V = rims.flat();
  return { V: V.flat(), N: V.flatMap(() => normal), I: fillRims(flat) };
}

function inPlane(normal: Vec3, points: readonly Vec3[]): Vector2[] {
  const [x, y] = planeAxes(normal);
  return points.map(point => new Vector2(dot(point, x), dot(point, y)));
}

/** The same after edges have moved in the plane, unless they no longer enclose a face with the same holes in it. */
export function refillPlane(normal: Vec3, before: readonly Loop[], after: readonly Loop[]): Mesh | undefined {
  const areaIn = (rim: readonly Vec3[]) => ShapeUtils.area(inPlane(normal, rim));
  const pairs = before.map((loop, i) => {
    const [old, rim] = [areaIn(chained(loop)), chained(after[i] ?? [])];
    return { old, rim, area: areaIn(rim) };
  });
  pairs.sort((a, b) => Math.abs(b.old) - Math.abs(a.old));
  if (!pairs.every(({ old, area }) => old * area > 0)) return undefined;
  const rims = pairs.map(({ rim }) => rim);
  const flat = rims.map(rim => inPlane(normal, rim));
  if (!areWithin(flat)) return undefined;
  const mesh = filled(normal, rims, flat);
  const area = pairs.reduce((rest, pair, i) => rest + (i === 0 ? 1 : -1) * Math.abs(pair.area), 0);
  const isClosed = openPlaces(flat, mesh.I).size === 0;
  return isClosed && Math.abs(areaOf(mesh) / area - 1) < 1e-6 ? mesh : undefined;
}

/** Whether holes lie side by side in the outer rim, which comes first, and no edge crosses another. */
function areWithin(rims: readonly Rim[]): boolean {
  const sides = rims.map(sidesOf);
  const depthOf = ([point]: Rim, own: number) =>
    sides.filter((others, i) => i !== own && point && isWithin(point, others)).length;
  return !areCrossing(sides.flat()) && rims.every((rim, i) => depthOf(rim, i) === Math.min(i, 1));
}

/** The left end of each side comes first. */
const sidesOf = (rim: Rim): Side[] =>
  rim.map((point, i) => {
    const next = rim[(i + 1) % rim.length] ?? point;
    return point.x < next.x ? [point, next] : [next, point];
  });

/** A line from within leaves the rim once more often than it enters it. */
function isWithin(point: Vector2, sides: readonly Side[]): boolean {
  const hits = sides.filter(([a, b]) => {
    if (a.y > point.y === b.y > point.y) return false;
    return a.x + ((point.y - a.y) / (b.y - a.y)) * (b.x - a.x) > point.x;
  });
  return hits.length % 2 === 1;
}

type Side = readonly [left: Vector2, right: Vector2];

function areCrossing(sides: readonly Side[]): boolean {
  const fromLeft = sides.toSorted(([a], [b]) => a.x - b.x);
  return fromLeft.some((side, i) => {
    for (let j = i + 1; j < fromLeft.length; j += 1) {
      const other = fromLeft[j];
      if (!other || other[0].x > side[1].x) return false;
      if (isCrossing(side, other)) return true;
    }
    return false;
  });
}

function isCrossing([a, b]: Side, [c, d]: Side): boolean {
  const side = (from: Vector2, to: Vector2, point: Vector2) =>
    Math.sign((to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x));
  return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
}

/** The points of a loop, each once. Edges may run either way. */
function chained(edges: readonly (readonly Vec3[])[]): Vec3[] {
  const left = [...edges];
  const rim = [...(left.shift() ?? [])];
  while (left.length > 0) {
    const end = rim.at(-1) ?? [0, 0, 0];
    const gap = (points: readonly Vec3[], place: number) => size(minus(points.at(place) ?? end, end));
    const gaps = left.map(points => Math.min(gap(points, 0), gap(points, -1)));
    const [next = []] = left.splice(gaps.indexOf(Math.min(...gaps)), 1);
    rim.push(...(gap(next, 0) < gap(next, -1) ? next : next.toReversed()).slice(1));
  }
  return rim.slice(0, -1);
}
