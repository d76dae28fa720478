// Triangles for a plane face between its edges.
import { ShapeUtils, Vector2 } from 'three';
import { fillRims, openPlaces, type Rim } from './fillRims.ts';
import { areaOf, type Mesh } from './mesh.ts';
import { dot, minus, planeAxes, size, type Vec3 } from './vector.ts';

/** The edges around a face, or around a hole in it, in any order. */
export type Loop = readonly (readonly Vec3[])[];

export function fillPlane(normal: Vec3, loops: readonly Loop[]): Mesh | undefined {
  const rims = loops.map(chained).filter(rim => rim.length > 2);
  const sizeOf = (rim: readonly Vec3[]) => Math.abs(ShapeUtils.area(inPlane(normal, rim)));
  rims.sort((a, b) => sizeOf(b) - sizeOf(a));
  return rims.length > 0 ? filled(normal, rims) : undefined;
}

function filled(normal: Vec3, rims: readonly (readonly Vec3[])[]): Mesh {
  const V = rims.flat();
  const I = fillRims(rims.map(rim => inPlane(normal, rim)));
  return { V: V.flat(), N: V.flatMap(() => normal), I };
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
  const [outer = [], ...holes] = rims.map(rim => inPlane(normal, rim));
  if (!areWithin(holes, outer)) return undefined;
  const mesh = filled(normal, rims);
  const area = pairs.reduce((rest, pair, i) => rest + (i === 0 ? 1 : -1) * Math.abs(pair.area), 0);
  const isClosed = openPlaces([outer, ...holes], mesh.I).size === 0;
  return isClosed && Math.abs(areaOf(mesh) / area - 1) < 1e-6 ? mesh : undefined;
}

/** Whether holes lie side by side in a rim, and no edge crosses another. */
function areWithin(holes: readonly Rim[], outer: Rim): boolean {
  const sides = [outer, ...holes].flatMap(sidesOf);
  return (
    !sides.some((side, i) => sides.some((other, j) => j > i && isCrossing(side, other))) &&
    holes.every(
      hole => isWithin(hole, outer) && !holes.some(other => other !== hole && isWithin(hole, other)),
    )
  );
}

const sidesOf = (rim: Rim): Side[] => rim.map((point, i) => [point, rim[(i + 1) % rim.length] ?? point]);

/** For rims that don't cross: a line from one to the side leaves the other as often as it enters it, or once more. */
function isWithin([point]: Rim, rim: Rim): boolean {
  if (!point) return false;
  const hits = sidesOf(rim).filter(([a, b]) => {
    if (a.y > point.y === b.y > point.y) return false;
    return a.x + ((point.y - a.y) / (b.y - a.y)) * (b.x - a.x) > point.x;
  });
  return hits.length % 2 === 1;
}

type Side = readonly [Vector2, Vector2];

function isCrossing([a, b]: Side, [c, d]: Side): boolean {
  // Most lie far apart, which is told faster.
  if (Math.max(a.x, b.x) < Math.min(c.x, d.x) || Math.max(c.x, d.x) < Math.min(a.x, b.x)) return false;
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
    left.sort((a, b) => Math.min(gap(a, 0), gap(a, -1)) - Math.min(gap(b, 0), gap(b, -1)));
    const next = left.shift() ?? [];
    rim.push(...(gap(next, 0) < gap(next, -1) ? next : next.toReversed()).slice(1));
  }
  return rim.slice(0, -1);
}
