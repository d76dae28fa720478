// One face: its triangles as the app draws them, its surface and its edges.
import type { Handle_Poly_Triangulation, TopLoc_Location } from '@bitbybit-dev/occt';
import { fillPlane, isFilled, type Loop } from '../model/geometry/fillPlane.ts';
import { type Triangles, areaOf as triangleArea } from '../model/geometry/mesh.ts';
import { place, pointAt, pointsOf, times, turn } from '../model/geometry/vector.ts';
import { bentMass } from '../model/measuring/bentMass.ts';
import { bentFace } from './bentFace.ts';
import type { CadFace, CadSurface } from './CadModel.ts';
import { attempt, frameOfLocation, type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import type { Outline } from './Outline.ts';
import { coverAll } from './patch.ts';
import { areaOf, isTurned, simpleSurface, surfaceOf } from './surfaceOf.ts';
import { isCovered, isNear, trianglesOn, trianglesOnCopy } from './triangulate.ts';

export function readFace(occ: Library, face: Shape, outline: Outline): CadFace | undefined {
  const location = new occ.TopLoc_Location_1();
  const surface = surfaceOf(occ, face);
  const known = { surface, area: knownArea(occ, face, surface) };
  const triangulation = trianglesOn(occ, face, location, known);
  // At every fineness some thin coils lose their middle, and some chamfers of bores are covered across the bore.
  const whole =
    triangulation && surface.kind !== 'plane' && !isCovered(occ, face, known.area)
      ? coverAll(occ, face, known.area)
      : undefined;
  const loops = loopsOf(occ, face, outline);
  if (triangulation && !whole) {
    const mesh = trianglesOf(occ, face, triangulation, location);
    const read = { ...known, mesh: withOpenHoles(mesh, surface, edgesOf(outline, loops)), loops };
    // The library is up to 5 % off with an ellipse that was pulled along a line.
    const area = () => bentMass(bentFace(read, outline.edges), pointAt(mesh.V, 0))[0];
    if (surface.kind === 'other') {
      const rims = loops.flat().flatMap(edge => outline.edges[edge] ?? []);
      const simple = attempt(() => simpleSurface(occ, face, mesh.V, rims));
      return { ...read, surface: simple ?? surface, area: area() };
    }
    // It is as far off with a plane if an edge around it has kinks, unless it takes its time.
    const isFree =
      surface.kind === 'plane' && loops.flat().some(edge => outline.edges[edge]?.kind === 'other');
    const isDoubtful = isFree && Math.abs(area() / known.area - 1) > 1e-3;
    return isDoubtful ? { ...read, area: areaOf(occ, face, 'free form') } : read;
  }
  const patch =
    surface.kind === 'plane'
      ? fillPlane(surface.normal, edgesOf(outline, loops))
      : (whole ?? coverAll(occ, face, known.area));
  const copy = patch ? undefined : trianglesOnCopy(occ, face, location, known.area);
  const mesh = patch ?? (copy && trianglesOf(occ, face, copy, location));
  if (!mesh) return undefined;
  const area = triangleArea(mesh);
  // Where the file describes the face wrongly, only its triangles tell how large it is.
  return { ...known, area: isNear(area, known.area) ? known.area : area, mesh, loops };
}

/** The exact area of a free form takes most of the time, and isn't needed where its triangles are as large as the quick one. */
function knownArea(occ: Library, face: Shape, { kind }: CadSurface): number {
  const quick = areaOf(occ, face);
  const isEnough = kind !== 'other' || Math.abs(areaOf(occ, face, 'triangles') / quick - 1) < 0.01;
  return isEnough ? quick : areaOf(occ, face, 'free form');
}

/** In a plane the library fills some holes that touch the rim. */
function withOpenHoles(mesh: Triangles, surface: CadSurface, edges: readonly Loop[]): Triangles {
  if (surface.kind !== 'plane' || edges.length < 2 || isFilled(mesh, surface.normal, edges)) return mesh;
  const plane = fillPlane(surface.normal, edges);
  return plane && isFilled(plane, surface.normal, edges) ? plane : mesh;
}

const loopsOf = (occ: Library, face: Shape, outline: Outline): number[][] =>
  shapesIn(occ, face, 'WIRE').map(wire =>
    shapesIn(occ, wire, 'EDGE')
      .filter(edge => isReal(occ, edge, face))
      .map(edge => outline.edge(edge)),
  );

const edgesOf = (outline: Outline, loops: readonly (readonly number[])[]): Loop[] =>
  loops.map(loop => loop.map(place => pointsOf(outline.edges[place]?.points ?? [])));

/** Where a surface meets itself, or shrinks to a point, the library has an edge that nobody sees. */
function isReal(occ: Library, edge: Shape, face: Shape): boolean {
  const line = occ.TopoDS.Edge_1(edge);
  return !occ.BRep_Tool.Degenerated(line) && !occ.BRep_Tool.IsClosed_2(line, occ.TopoDS.Face_1(face));
}

function trianglesOf(
  occ: Library,
  face: Shape,
  handle: Handle_Poly_Triangulation,
  location: TopLoc_Location,
): Triangles {
  attempt(() => occ.StdPrs_ToolTriangulatedShape.ComputeNormals_1(occ.TopoDS.Face_1(face), handle));
  const [frame, isReversed] = [frameOfLocation(location), isTurned(occ, face)];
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
