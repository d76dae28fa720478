// Loose faces, as older programs write them, become shells and solids.
import { attempt, type Library, type Shape, shapesIn } from './library.ts';

/** Sewing takes its time: so many faces stay as they are. */
const most = 5000;

type Follow = (old: Shape, sewn: Shape) => void;

/** Makes shells and solids of the faces of a part that belong to no solid. `follow` is told what became of each. */
export function sewn(occ: Library, part: Shape, follow: Follow = () => {}): Shape {
  const pieces = [...shapesIn(occ, part, 'SHELL', 'SOLID'), ...shapesIn(occ, part, 'FACE', 'SHELL')];
  if (pieces.length === 0) return part;
  const whole = pieces.length > 1 ? joined(occ, part, follow) : part;
  const bodies = [
    ...shapesIn(occ, part, 'SOLID'),
    ...shapesIn(occ, whole, 'SHELL', 'SOLID').map(shell => solidOf(occ, shell)),
    ...shapesIn(occ, whole, 'FACE', 'SHELL'),
    ...shapesIn(occ, part, 'EDGE', 'FACE'),
  ];
  const list = new occ.TopTools_ListOfShape_1();
  for (const body of bodies) list.Append_1(body);
  return occ.BitByBitDev.BitListOfShapesToCompound(list);
}

/** Joins the faces where their edges meet. */
function joined(occ: Library, part: Shape, follow: Follow): Shape {
  const loose = shapesIn(occ, part, 'FACE', 'SOLID');
  if (loose.length > most) return part;
  const sewing = new occ.BRepBuilderAPI_Sewing(0.01, true, true, true, false);
  for (const face of loose) sewing.Add(face);
  attempt(() => sewing.Perform(new occ.Message_ProgressRange_1()));
  const whole = sewing.SewedShape();
  if (whole.IsNull()) return part;
  for (const face of loose) follow(face, sewing.ModifiedSubShape(face));
  return whole;
}

/** A shell without a gap encloses a solid. */
function solidOf(occ: Library, shell: Shape): Shape {
  if (!occ.BRep_Tool.IsClosed_1(shell)) return shell;
  return new occ.ShapeFix_Solid_1().SolidFromShell(occ.TopoDS.Shell_1(shell));
}
