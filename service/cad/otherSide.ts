// Faces that a solid has on the wrong side. Some files turn one over: the body then weighs what lies outside, too. And the
// edges of a face on a sphere part the sphere in two: where they run along its seam, the library sometimes takes the wrong
// side. The face then covers its neighbours, and the body weighs as much as a ball.
import type { TopAbs_State } from '@bitbybit-dev/occt';
import { middle, minus, size, type Vec3 } from '../model/geometry/vector.ts';
import { attempt, type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import { areaOf, isTurned, surfaceOf } from './surfaceOf.ts';
import { triangulate } from './triangulate.ts';

type Follow = (old: Shape, mended: Shape) => void;
type Sphere = { readonly center: Vec3; readonly radius: number };

/** The solid with each such face on its right side, or as it is. `follow` is told what replaces a shape. */
export function withRightSides(occ: Library, solid: Shape, follow: Follow = () => {}): Shape {
  const [shell, ...hollows] = shapesIn(occ, solid, 'SHELL');
  if (!shell || hollows.length > 0 || !occ.BRep_Tool.IsClosed_1(shell)) return solid;
  const faces = shapesIn(occ, solid, 'FACE');
  const turned = turnedOver(occ, faces);
  const mended = faces.map(face =>
    turned.includes(face) ? face.Reversed() : (attempt(() => rightSide(occ, face, solid)) ?? face),
  );
  if (mended.every((face, i) => face === faces[i])) return solid;
  const whole = attempt(() => solidOf(occ, mended));
  const [cover] = whole ? shapesIn(occ, whole, 'SHELL') : [];
  if (!whole || !cover || !occ.BRep_Tool.IsClosed_1(cover)) return solid;
  for (const [i, face] of faces.entries()) follow(face, mended[i] ?? face);
  follow(shell, cover);
  follow(solid, whole);
  triangulate(occ, whole);
  return whole;
}

/** Two faces run along the edge between them in opposite ways. Those that mostly don't are turned over. */
function turnedOver(occ: Library, faces: readonly Shape[]): Shape[] {
  const edges = new occ.TopTools_IndexedMapOfShape_1();
  const ways: number[] = [];
  for (const edge of faces.flatMap(face => shapesIn(occ, face, 'EDGE'))) {
    const place = edges.Add(edge);
    ways[place] = (ways[place] ?? 0) + (isTurned(occ, edge) ? -1 : 1);
  }
  const isRunTwice = (edge: Shape) => Math.abs(ways[edges.FindIndex(edge)] ?? 0) > 1;
  return faces.filter(face => {
    const own = shapesIn(occ, face, 'EDGE');
    return own.filter(isRunTwice).length > own.length / 2;
  });
}

/** The other side, if edges of the solid lie within the face, which can't be, and none in the other side. */
function rightSide(occ: Library, face: Shape, solid: Shape): Shape | undefined {
  if (surfaceOf(occ, face).kind !== 'sphere') return undefined;
  const sphere = sphereOf(occ, face);
  const [area, whole] = [areaOf(occ, face), 4 * Math.PI * sphere.radius ** 2];
  if (area < whole / 2 || !isCrossed(occ, face, solid, sphere)) return undefined;
  const other = otherSide(occ, face);
  const isRest = other && Math.abs((area + areaOf(occ, other)) / whole - 1) < 0.01;
  return isRest && !isCrossed(occ, other, solid, sphere) ? other : undefined;
}

function sphereOf(occ: Library, face: Shape): Sphere {
  const surface = occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)).get();
  const [near, far] = [vectorOf(surface.Value(0, 0)), vectorOf(surface.Value(Math.PI, 0))];
  return { center: middle(near, far), radius: size(minus(near, far)) / 2 };
}

/** Whether an edge of another face runs through this one. */
function isCrossed(occ: Library, face: Shape, solid: Shape, { center, radius }: Sphere): boolean {
  const own = shapesIn(occ, face, 'EDGE');
  const state = new occ.BRepClass_FaceClassifier_1();
  const inside = (occ.TopAbs_State as unknown as TopAbs_State).TopAbs_IN;
  return shapesIn(occ, solid, 'EDGE').some(edge => {
    if (occ.BRep_Tool.Degenerated(occ.TopoDS.Edge_1(edge)) || own.some(known => known.IsSame(edge)))
      return false;
    const curve = new occ.BRepAdaptor_Curve_2(occ.TopoDS.Edge_1(edge));
    const point = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    curve.delete();
    state.Perform_2(occ.TopoDS.Face_1(face), point, 1e-4, false, 0.1);
    const isOnSphere = Math.abs(size(minus(vectorOf(point), center)) / radius - 1) < 1e-4;
    return isOnSphere && state.State() === inside;
  });
}

/** The same edges enclose the other side when they run the other way. */
function otherSide(occ: Library, face: Shape): Shape | undefined {
  const [rim, ...holes] = shapesIn(occ, face, 'WIRE');
  if (!rim || holes.length > 0) return undefined;
  const [builder, wire] = [new occ.BRep_Builder(), new occ.TopoDS_Wire()];
  builder.MakeWire(wire);
  for (const edge of shapesIn(occ, rim, 'EDGE'))
    if (!occ.BRep_Tool.Degenerated(occ.TopoDS.Edge_1(edge))) builder.Add(wire, edge);
  const fix = new occ.ShapeFix_Face_1();
  fix.Init_2(occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)), 1e-6, true);
  fix.Add(occ.TopoDS.Wire_1(wire.Reversed()));
  fix.Perform();
  return shapesIn(occ, fix.Result(), 'FACE')[0];
}

function solidOf(occ: Library, faces: readonly Shape[]): Shape {
  const [builder, shell] = [new occ.BRep_Builder(), new occ.TopoDS_Shell()];
  builder.MakeShell(shell);
  for (const face of faces) builder.Add(shell, face);
  const fix = new occ.ShapeFix_Shell_1();
  fix.FixFaceOrientation(shell, true, false);
  return new occ.ShapeFix_Solid_1().SolidFromShell(fix.Shell());
}
