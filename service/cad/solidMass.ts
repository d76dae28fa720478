// Volume and centre of gravity of a solid, as its exact surfaces tell them.
import type { CadMass } from './CadModel.ts';
import { type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import { areaOf, surfaceOf } from './surfaceOf.ts';

/**
 * The share that free forms may have in the surface of a body that is weighed the library's quick way. That is off by up to
 * 1 % of what they enclose, and exact for all else.
 */
const most = 0.001;

/** The careful way errs far more than it is allowed to, and takes seconds where a part has hundreds of holes. */
export function solidMass(occ: Library, solid: Shape): Omit<CadMass, 'area'> {
  const faces = shapesIn(occ, solid, 'FACE');
  const areaIn = (some: readonly Shape[]) => some.reduce((sum, face) => sum + areaOf(occ, face), 0);
  const free = areaIn(faces.filter(face => surfaceOf(occ, face).kind === 'other'));
  const figures = new occ.GProp_GProps_1();
  if (free > most * areaIn(faces)) occ.BRepGProp.VolumeProperties_2(solid, figures, 1e-7, false, false);
  else occ.BRepGProp.VolumeProperties_1(solid, figures, false, false, false);
  const mass = { volume: figures.Mass(), center: vectorOf(figures.CentreOfMass()) };
  figures.delete();
  return mass;
}
