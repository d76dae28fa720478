// One face: its triangles as the app draws them, its surface and its edges.
import type { Handle_Poly_Triangulation } from '@bitbybit-dev/occt';
import type { Triangles } from '../model/mesh.ts';
import { type Frame, place, times, turn } from '../model/vector.ts';
import type { CadFace } from './CadModel.ts';
import { attempt, frameOfLocation, type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import type { Outline } from './Outline.ts';
import { isTurned, surfaceOf } from './surfaceOf.ts';
import { trianglesOn } from './triangulate.ts';

export function readFace(occ: Library, shape: Shape, outline: Outline): CadFace | undefined {
  const face = occ.TopoDS.Face_1(shape);
  const location = new occ.TopLoc_Location_1();
  const triangulation = trianglesOn(occ, shape, location);
  if (!triangulation) return undefined;
  attempt(() => occ.StdPrs_ToolTriangulatedShape.ComputeNormals_1(face, triangulation));
  const isReversed = isTurned(occ, shape);
  const mesh = trianglesOf(triangulation, frameOfLocation(location), isReversed);
  const grid = { triangulation, location, points: mesh.V };
  return {
    mesh,
    surface: surfaceOf(occ, shape),
    area: areaOf(occ, shape),
    loops: shapesIn(occ, shape, 'WIRE').map(wire =>
      shapesIn(occ, wire, 'EDGE')
        .filter(edge => isReal(occ, edge, shape))
        .map(edge => outline.edge(edge, grid)),
    ),
  };
}

/** Where a surface meets itself, or shrinks to a point, the library has an edge that nobody sees. */
function isReal(occ: Library, edge: Shape, face: Shape): boolean {
  const line = occ.TopoDS.Edge_1(edge);
  return !occ.BRep_Tool.Degenerated(line) && !occ.BRep_Tool.IsClosed_2(line, occ.TopoDS.Face_1(face));
}

function trianglesOf(handle: Handle_Poly_Triangulation, frame: Frame, isReversed: boolean): Triangles {
  const grid = handle.get();
  const [points, corners] = [grid.NbNodes(), grid.NbTriangles()];
  const mesh = {
    V: new Float64Array(3 * points),
    N: new Float32Array(3 * points),
    I: new Uint32Array(3 * corners),
  };
  const side = isReversed ? -1 : 1;
  for (let at = 0; at < points; at += 1) {
    mesh.V.set(place(frame, vectorOf(grid.Node(at + 1))), 3 * at);
    mesh.N.set(times(turn(frame, vectorOf(grid.Normal_1(at + 1))), side), 3 * at);
  }
  const order = isReversed ? [1, 3, 2] : [1, 2, 3];
  for (let at = 0; at < corners; at += 1) {
    const triangle = grid.Triangle(at + 1);
    mesh.I.set(
      order.map(corner => triangle.Value(corner) - 1),
      3 * at,
    );
    triangle.delete();
  }
  return mesh;
}

function areaOf(occ: Library, face: Shape): number {
  const figures = new occ.GProp_GProps_1();
  occ.BRepGProp.SurfaceProperties_1(face, figures, false, false);
  const area = figures.Mass();
  figures.delete();
  return area;
}
