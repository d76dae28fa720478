// What kind of surface a face lies on, and how much of it the face covers.
import type {
  Geom_CylindricalSurface,
  Geom_Plane,
  Geom_Surface,
  TopAbs_Orientation,
} from '@bitbybit-dev/occt';
import { times } from '../model/vector.ts';
import type { CadSurface } from './CadModel.ts';
import { type Library, type Shape, vectorOf } from './library.ts';

export function surfaceOf(occ: Library, face: Shape): CadSurface {
  const surface = occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)).get();
  switch (surface.constructor.name) {
    case 'Geom_Plane': {
      const normal = vectorOf((surface as Geom_Plane).Pln().Axis().Direction());
      return { kind: 'plane', normal: times(normal, isTurned(occ, face) ? -1 : 1) };
    }
    case 'Geom_CylindricalSurface': {
      const cylinder = (surface as Geom_CylindricalSurface).Cylinder();
      const [axis, origin] = [vectorOf(cylinder.Axis().Direction()), vectorOf(cylinder.Location())];
      return { kind: 'cylinder', axis, origin, radius: cylinder.Radius() };
    }
    default:
      return { kind: turnedKind(surface) };
  }
}

/** The library doesn't name these kinds, but the lines along them tell: a round one across, and one up the side. */
function turnedKind(surface: Geom_Surface): 'cone' | 'sphere' | 'torus' | 'other' {
  const [side, across] = [surface.UIso(0), surface.VIso(0)].map(line => line.get().constructor.name);
  if (across !== 'Geom_Circle') return 'other';
  if (side === 'Geom_Circle') return 'torus';
  if (side === 'Geom_Curve') return 'cone';
  return side === 'Geom_TrimmedCurve' ? 'sphere' : 'other';
}

/** Whether the body lies on the side to which the surface itself looks. */
export function isTurned(occ: Library, face: Shape): boolean {
  const orientations = occ.TopAbs_Orientation as unknown as TopAbs_Orientation;
  return face.Orientation_1() === orientations.TopAbs_REVERSED;
}

export function areaOf(occ: Library, face: Shape): number {
  const figures = new occ.GProp_GProps_1();
  occ.BRepGProp.SurfaceProperties_1(face, figures, false, false);
  const area = figures.Mass();
  figures.delete();
  return area;
}
