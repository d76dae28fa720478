// Covers the faces of a part with triangles.
import { attempt, type Library, type Shape } from './library.ts';

export function triangulate(occ: Library, part: Shape): void {
  const distance = sizeOf(occ, part) / 1000;
  attempt(() => new occ.BRepMesh_IncrementalMesh_2(part, distance, false, 0.35, false).delete());
}

/** The diagonal of its box. */
function sizeOf(occ: Library, shape: Shape): number {
  const box = new occ.Bnd_Box_1();
  occ.BRepBndLib.Add(shape, box, false);
  const size = box.IsVoid() ? 1 : Math.sqrt(box.SquareExtent());
  box.delete();
  return size;
}
