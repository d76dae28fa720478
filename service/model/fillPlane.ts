// Triangles for a plane face between its edges.
import { ShapeUtils, Vector2 } from 'three';
import { areaOf, type Mesh, orient } from './mesh.ts';
import { dot, minus, planeAxes, size, type Vec3 } from './vector.ts';

/** The edges around a face, or around a hole in it, in any order. */
export type Loop = readonly (readonly Vec3[])[];

export function fillPlane(normal: Vec3, loops: readonly Loop[]): Mesh | undefined {
  const rims = loops.map(chained).filter(rim => rim.length > 2);
  const sizeOf = (rim: readonly Vec3[]) => Math.abs(ShapeUtils.area(inPlane(normal, rim)));
  rims.sort((a, b) => sizeOf(b) - sizeOf(a));
  const [outer, ...holes] = rims.map(rim => inPlane(normal, rim));
  if (!outer) return undefined;
  const V = rims.flat();
  const I = ShapeUtils.triangulateShape(outer, holes).flat();
  return orient({ V: V.flat(), N: V.flatMap(() => normal), I });
}

function inPlane(normal: Vec3, points: readonly Vec3[]): Vector2[] {
  const [x, y] = planeAxes(normal);
  return points.map(point => new Vector2(dot(point, x), dot(point, y)));
}

/** The same after edges have moved in the plane, unless they no longer enclose a face with the same holes in it. */
export function refillPlane(normal: Vec3, before: readonly Loop[], after: readonly Loop[]): Mesh | undefined {
  const rimsOf = (loops: readonly Loop[]) => loops.map(loop => inPlane(normal, chained(loop)));
  const [old, rims] = [rimsOf(before), rimsOf(after)];
  const areas = rims.map(rim => ShapeUtils.area(rim));
  if (!areas.every((area, i) => area * ShapeUtils.area(old[i] ?? []) > 0)) return undefined;
  const sizes = old.map(rim => Math.abs(ShapeUtils.area(rim)));
  const outer = sizes.indexOf(Math.max(...sizes));
  const holes = rims.filter((_, i) => i !== outer);
  if (!areWithin(holes, rims[outer] ?? [])) return undefined;
  const mesh = fillPlane(normal, after);
  const area = 2 * Math.abs(areas[outer] ?? 0) - areas.reduce((sum, rim) => sum + Math.abs(rim), 0);
  return mesh && Math.abs(areaOf(mesh) / area - 1) < 1e-6 ? mesh : undefined;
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

type Rim = readonly Vector2[];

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
