// Volume and centre of gravity of a solid, as its exact surfaces tell them.
import type { CadMass } from './CadModel.ts';
import { type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import { surfaceOf } from './surfaceOf.ts';

/**
 * The library's quick way is exact but for free forms. Its careful way takes three times as long, and errs far more than it is
 * allowed to.
 */
export function solidMass(occ: Library, solid: Shape): Omit<CadMass, 'area'> {
  const faces = shapesIn(occ, solid, 'FACE');
  const free = faces.filter(face => surfaceOf(occ, face).kind === 'other');
  const figures = new occ.GProp_GProps_1();
  if (free.length > 0.05 * faces.length) occ.BRepGProp.VolumeProperties_2(solid, figures, 1e-7, false, false);
  else occ.BRepGProp.VolumeProperties_1(solid, figures, false, false, false);
  const mass = { volume: figures.Mass(), center: vectorOf(figures.CentreOfMass()) };
  figures.delete();
  return mass;
}
