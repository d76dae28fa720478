// Triangles for the few faces that the library leaves without any.
import type { Handle_Geom_Curve } from '@bitbybit-dev/occt';
import { areaOf, type Mesh, orient, type Triangles } from '../model/geometry/mesh.ts';
import { cross, minus, size, times, unit, type Vec3 } from '../model/geometry/vector.ts';
import { type Library, type Shape, vectorOf } from './library.ts';
import { boundsOf, isTurned } from './surfaceOf.ts';

/** Covers a surface that reaches as far as its edges on all sides, such as a full turn. Others have another area. */
export function coverAll(occ: Library, face: Shape, area: number): Triangles | undefined {
  const [u0, u1, v0, v1] = boundsOf(occ, face);
  const surface = occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)).get();
  // Some files go around twice.
  const width = surface.IsUPeriodic() ? Math.min(u1 - u0, surface.UPeriod()) : u1 - u0;
  const columns = stepsAlong(surface.VIso((v0 + v1) / 2), u0, u0 + width);
  const rows = stepsAlong(surface.UIso(u0 + width / 2), v0, v1);
  const [point, alongU, alongV] = [new occ.gp_Pnt_1(), new occ.gp_Vec_1(), new occ.gp_Vec_1()];
  const side = isTurned(occ, face) ? -1 : 1;
  const mesh: Mesh = { V: [], N: [], I: [] };
  for (let row = 0; row <= rows; row += 1)
    for (let column = 0; column <= columns; column += 1) {
      surface.D1(u0 + (width * column) / columns, v0 + ((v1 - v0) * row) / rows, point, alongU, alongV);
      mesh.V.push(point.X(), point.Y(), point.Z());
      const [du, dv] = [alongU, alongV].map((way): Vec3 => [way.X(), way.Y(), way.Z()]) as [Vec3, Vec3];
      mesh.N.push(...times(unit(cross(du, dv)), side));
      if (row === 0 || column === 0) continue;
      const here = row * (columns + 1) + column;
      const below = here - columns - 1;
      mesh.I.push(below - 1, below, here, below - 1, here, here - 1);
    }
  return Math.abs(areaOf(mesh) / ((area * width) / (u1 - u0)) - 1) < 0.03 ? orient(mesh) : undefined;
}

/** 48 steps for each full turn that the line makes: a coil makes many. */
function stepsAlong(line: Handle_Geom_Curve, from: number, to: number): number {
  const points = Array.from({ length: 400 }, (_, i) =>
    vectorOf(line.get().Value(from + ((to - from) * i) / 399)),
  );
  const ways = points.slice(1).map((point, i) => unit(minus(point, points[i] ?? point)));
  const turn = ways.slice(1).reduce((sum, way, i) => sum + size(minus(way, ways[i] ?? way)), 0);
  return Math.max(24, Math.ceil((48 * turn) / (2 * Math.PI)));
}
