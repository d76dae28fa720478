// Covers the faces of a part with triangles: about as many as a phone needs.
import type { Handle_Poly_Triangulation, TopLoc_Location } from '@bitbybit-dev/occt';
import type { CadFace } from './CadModel.ts';
import { attempt, type Library, type Shape, shapesIn } from './library.ts';
import { areaOf } from './surfaceOf.ts';

/** How far triangles may lie off the surface, as a share of the body's size, and the angle between neighbours. */
const [distance, angle] = [0.001, 0.4];
/** How much finer triangles become with each further try. */
const finer = [2, 4, 8];
/** Parts with so many faces are seen from farther away, and every angle costs time. */
const many = 1000;

export function triangulate(occ: Library, part: Shape): void {
  const isLarge = shapesIn(occ, part, 'FACE').length > many;
  mesh(occ, part, distance * sizeOf(occ, part), isLarge ? 0.7 : angle);
}

/**
 * Thin bodies, such as springs, lose much of their volume to triangles that suit the others. They get finer ones until
 * little is missing.
 */
export function refine(occ: Library, solid: Shape, volume: number): void {
  if (shapesIn(occ, solid, 'FACE').length > many) return;
  const size = sizeOf(occ, solid);
  let drawn = drawnVolume(occ, solid);
  for (const fineness of finer) {
    const missing = Math.abs(drawn / volume - 1);
    if (missing < Math.max(0.005, countIn(occ, solid) / 1e6)) return;
    meshFiner(occ, solid, size, fineness);
    const before = drawn;
    drawn = drawnVolume(occ, solid);
    // The library's volume is wrong if finer triangles come no closer to it.
    if (Math.abs(drawn / before - 1) < 0.001) return;
  }
}

const countIn = (occ: Library, solid: Shape): number =>
  shapesIn(occ, solid, 'FACE').reduce((count, face) => {
    const triangulation = found(occ, face, new occ.TopLoc_Location_1());
    return count + (triangulation?.get().NbTriangles() ?? 0);
  }, 0);

type Handle = Handle_Poly_Triangulation | undefined;

/**
 * The triangles of a face. One that the library has left out is tried alone, and so is one that it has covered only in
 * part: a coil that loses its middle at one fineness has it at another. A plane gains nothing from that, and its edges would
 * no longer fit those of its neighbours.
 */
export function trianglesOn(
  occ: Library,
  face: Shape,
  location: TopLoc_Location,
  { area, surface }: Pick<CadFace, 'surface'> & { readonly area: number },
): Handle {
  if (surface?.kind === 'plane') return found(occ, face, location);
  const size = sizeOf(occ, face);
  if (!found(occ, face, location)) meshFiner(occ, face, size, 1);
  for (const fineness of finer) {
    if (!found(occ, face, location) || isCovered(occ, face, area)) break;
    meshFiner(occ, face, size, fineness);
  }
  return found(occ, face, location);
}

export const isCovered = (occ: Library, face: Shape, area: number): boolean =>
  isNear(areaOf(occ, face, 'triangles'), area);

/** Chords take a few hundredths from the area of small round faces. */
export const isNear = (drawn: number, area: number): boolean => Math.abs(drawn / area - 1) < 0.05;

/** The last resort: the same face as a free form. */
export function trianglesOnCopy(occ: Library, face: Shape, location: TopLoc_Location, area: number): Handle {
  const copy = attempt(() => new occ.BRepBuilderAPI_GTransform_2(face, new occ.gp_GTrsf_1(), true).Shape());
  return copy && trianglesOn(occ, copy, location, { area });
}

function found(occ: Library, face: Shape, location: TopLoc_Location): Handle {
  const handle = occ.BRep_Tool.Triangulation(occ.TopoDS.Face_1(face), location, 0 as never);
  return handle.IsNull() || handle.get().NbTriangles() === 0 ? undefined : handle;
}

const meshFiner = (occ: Library, shape: Shape, size: number, fineness: number) =>
  mesh(occ, shape, (distance * size) / fineness, angle / Math.sqrt(fineness));

const mesh = (occ: Library, shape: Shape, off: number, turn: number) =>
  attempt(() => new occ.BRepMesh_IncrementalMesh_2(shape, off, false, turn, false).delete());

function drawnVolume(occ: Library, solid: Shape): number {
  const figures = new occ.GProp_GProps_1();
  occ.BRepGProp.VolumeProperties_1(solid, figures, false, false, true);
  const volume = figures.Mass();
  figures.delete();
  return volume;
}

/** The diagonal of its box. */
function sizeOf(occ: Library, shape: Shape): number {
  const box = new occ.Bnd_Box_1();
  occ.BRepBndLib.Add(shape, box, false);
  const size = box.IsVoid() ? 1 : Math.sqrt(box.SquareExtent());
  box.delete();
  return size;
}
