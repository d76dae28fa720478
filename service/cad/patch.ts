// Triangles for the few faces that the library leaves without any.
import { ShapeUtils, Vector2 } from 'three';
import { areaOf, type Mesh, orient, type Triangles } from '../model/mesh.ts';
import { cross, dot, minus, pointsOf, size, times, unit, type Vec3 } from '../model/vector.ts';
import type { CadEdge } from './CadModel.ts';
import type { Library, Shape } from './library.ts';
import { isTurned } from './surfaceOf.ts';

/** Fills a plane between its loops of edges. */
export function fillPlane(normal: Vec3, loops: readonly (readonly CadEdge[])[]): Triangles | undefined {
  const across = unit(cross(normal, Math.abs(normal[0]) < 0.9 ? [1, 0, 0] : [0, 1, 0]));
  const up = cross(normal, across);
  const rims = loops.map(chained).filter(rim => rim.length > 2);
  const flat = (rim: readonly Vec3[]) => rim.map(point => new Vector2(dot(point, across), dot(point, up)));
  rims.sort((a, b) => Math.abs(ShapeUtils.area(flat(b))) - Math.abs(ShapeUtils.area(flat(a))));
  const [outer, ...holes] = rims.map(flat);
  if (!outer) return undefined;
  const V = rims.flat();
  const I = ShapeUtils.triangulateShape(outer, holes).flat();
  return orient({ V: V.flat(), N: V.flatMap(() => normal), I });
}

/** The points of a loop, each once. Edges may run either way. */
function chained(edges: readonly CadEdge[]): Vec3[] {
  const left = edges.map(({ points }) => pointsOf(points));
  const rim = left.shift() ?? [];
  while (left.length > 0) {
    const end = rim.at(-1) ?? [0, 0, 0];
    const gap = (points: readonly Vec3[], place: number) => size(minus(points.at(place) ?? end, end));
    left.sort((a, b) => Math.min(gap(a, 0), gap(a, -1)) - Math.min(gap(b, 0), gap(b, -1)));
    const next = left.shift() ?? [];
    rim.push(...(gap(next, 0) < gap(next, -1) ? next : next.toReversed()).slice(1));
  }
  return rim.slice(0, -1);
}

const STEPS = 24;

/** Covers a surface that reaches as far as its edges on all sides, such as a full turn. Others have another area. */
export function coverAll(occ: Library, face: Shape, area: number): Triangles | undefined {
  const bounds = Array.from({ length: 4 }, () => ({ current: 0 }));
  const [left, right, low, high] = bounds as unknown as [number, number, number, number];
  occ.BRepTools.UVBounds_1(occ.TopoDS.Face_1(face), left, right, low, high);
  const [u0 = 0, u1 = 0, v0 = 0, v1 = 0] = bounds.map(({ current }) => current);
  const surface = occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)).get();
  // Some files go around twice.
  const width = surface.IsUPeriodic() ? Math.min(u1 - u0, surface.UPeriod()) : u1 - u0;
  const [point, alongU, alongV] = [new occ.gp_Pnt_1(), new occ.gp_Vec_1(), new occ.gp_Vec_1()];
  const side = isTurned(occ, face) ? -1 : 1;
  const mesh: Mesh = { V: [], N: [], I: [] };
  for (let row = 0; row <= STEPS; row += 1)
    for (let column = 0; column <= STEPS; column += 1) {
      surface.D1(u0 + (width * column) / STEPS, v0 + ((v1 - v0) * row) / STEPS, point, alongU, alongV);
      mesh.V.push(point.X(), point.Y(), point.Z());
      const [du, dv] = [alongU, alongV].map((way): Vec3 => [way.X(), way.Y(), way.Z()]) as [Vec3, Vec3];
      mesh.N.push(...times(unit(cross(du, dv)), side));
      if (row === 0 || column === 0) continue;
      const here = row * (STEPS + 1) + column;
      const below = here - STEPS - 1;
      mesh.I.push(below - 1, below, here, below - 1, here, here - 1);
    }
  return Math.abs(areaOf(mesh) / ((area * width) / (u1 - u0)) - 1) < 0.03 ? orient(mesh) : undefined;
}
