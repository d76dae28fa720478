// Volume and centre of gravity of a solid, as its exact surfaces tell them.
import type { Vec3 } from '../model/geometry/vector.ts';
import { type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import { areaOf, surfaceOf } from './surfaceOf.ts';

/**
 * The share that free forms may have in the surface of a body that is weighed the library's quick way. That is off by up to
 * 1 % of what they enclose, and exact for all else.
 */
const most = 0.001;

/**
 * The careful way errs far more than it is allowed to, and takes seconds where a part has hundreds of holes. It tells no
 * centre, because that would be up to 0.2 mm off.
 */
export function solidMass(occ: Library, solid: Shape): { volume: number; center?: Vec3 } {
  const faces = shapesIn(occ, solid, 'FACE');
  const areaIn = (some: readonly Shape[]) => some.reduce((sum, face) => sum + areaOf(occ, face), 0);
  const free = areaIn(faces.filter(face => surfaceOf(occ, face).kind === 'other'));
  const figures = new occ.GProp_GProps_1();
  const isFree = free > most * areaIn(faces);
  if (isFree) occ.BRepGProp.VolumeProperties_2(solid, figures, 1e-7, false, false);
  else occ.BRepGProp.VolumeProperties_1(solid, figures, false, false, false);
  const volume = figures.Mass();
  const mass = isFree ? { volume } : { volume, center: vectorOf(figures.CentreOfMass()) };
  figures.delete();
  return mass;
}
