// What kind of surface a face lies on, and how much of it the face covers.
import type {
  Geom_Circle,
  Geom_CylindricalSurface,
  Geom_Plane,
  Geom_Surface,
  Geom_TrimmedCurve,
  Handle_Geom_Curve,
  TopAbs_Orientation,
} from '@bitbybit-dev/occt';
import {
  add,
  cross,
  dot,
  minus,
  pointAt,
  pointsOf,
  size,
  times,
  unit,
  type Vec3,
} from '../model/geometry/vector.ts';
import type { CadEdge, CadSurface } from './CadModel.ts';
import { attempt, type Library, type Shape, vectorOf } from './library.ts';
import { offRound } from './Outline.ts';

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
      return attempt(() => surfaceByLines(occ, face, surface)) ?? { kind: 'other' };
  }
}

/**
 * The library doesn't name other surfaces, and hides some of the simple ones behind limits. The lines along them tell what
 * they are.
 */
function surfaceByLines(occ: Library, face: Shape, surface: Geom_Surface): CadSurface {
  const [left, right, low, high] = boundsOf(occ, face);
  const side = lineOf(surface.UIso((left + right) / 2));
  // At the very end of the face a line may have shrunk to a point.
  const [across, beyond] = [0.25, 0.75].map(share => lineOf(surface.VIso(low + share * (high - low))));
  if (side === 'straight' && across === 'straight' && beyond === 'straight')
    return { kind: 'plane', normal: normalAt(occ, face, surface, left, low) };
  if (!isCircle(across) || !isCircle(beyond)) return { kind: 'other' };
  const away = (point: Vec3) => size(cross(minus(point, across.center), across.axis));
  if (isCircle(side)) return { kind: away(side.center) < same ? 'sphere' : 'torus', radius: side.radius };
  if (side !== 'straight' || away(beyond.center) > same) return { kind: 'other' };
  const { axis, center: origin, radius } = across;
  return Math.abs(beyond.radius - radius) < same
    ? { kind: 'cylinder', axis, origin, radius }
    : { kind: 'cone' };
}

/** In millimetres. */
const same = 1e-6;

type Circle = { readonly center: Vec3; readonly axis: Vec3; readonly radius: number };
type Line = Circle | 'straight' | 'other';
const isCircle = (line: Line | undefined): line is Circle => typeof line === 'object';

function lineOf(handle: Handle_Geom_Curve): Line {
  const curve = handle.get();
  switch (curve.constructor.name) {
    case 'Geom_TrimmedCurve':
      return lineOf((curve as Geom_TrimmedCurve).BasisCurve());
    case 'Geom_Circle': {
      const circle = curve as Geom_Circle;
      return {
        center: vectorOf(circle.Location()),
        axis: vectorOf(circle.Axis().Direction()),
        radius: circle.Radius(),
      };
    }
    // A straight line has no name of its own.
    case 'Geom_Curve': {
      const [start, middle, end] = [0, 1, 2].map(way => vectorOf(curve.Value(way))) as [Vec3, Vec3, Vec3];
      return size(minus(add(start, end), times(middle, 2))) < same ? 'straight' : 'other';
    }
    default:
      return 'other';
  }
}

/** Places all over a face, as shares of its width and height. They stand in no rows, all of which could miss a wave. */
const spots = Array.from({ length: 40 }, (_, i) => [(0.7549 * i) % 1, (0.5698 * i) % 1] as const);

/** Some programs write planes and cylinders as free forms. The rims tell how a cylinder would lie. */
export function simpleSurface(
  occ: Library,
  face: Shape,
  corners: ArrayLike<number>,
  rims: readonly CadEdge[],
): CadSurface | undefined {
  const surface = occ.BRep_Tool.Surface_2(occ.TopoDS.Face_1(face)).get();
  const [left, right, low, high] = boundsOf(occ, face);
  const pointAlong = (u: number, v: number) =>
    vectorOf(surface.Value(left + u * (right - left), low + v * (high - low)));
  // Triangles have no corner where a face is only slightly bent.
  const isAll = (isOn: (point: Vec3) => boolean) =>
    spots.every(([u, v]) => isOn(pointAlong(u, v))) && pointsOf(corners).every(isOn);

  const normal = normalAt(occ, face, surface, (left + right) / 2, (low + high) / 2);
  // Files round their coordinates.
  const isFlat = (point: Vec3) => Math.abs(dot(minus(point, pointAt(corners, 0)), normal)) < 1e-4;
  if (size(normal) > 0 && isAll(isFlat)) return { kind: 'plane', normal };

  const rim = rims.find(({ kind }) => kind === 'circle');
  if (!rim?.center || !rim.radius) return undefined;
  const { center: origin, radius, points, length } = rim;
  const axis = unit(cross(minus(pointAt(points, 0), origin), minus(pointAt(points, 1), origin)));
  const away = (point: Vec3) => size(cross(axis, minus(point, origin)));
  const isRound = isAll(point => Math.abs(away(point) - radius) < offRound * length);
  return isRound ? { kind: 'cylinder', axis, origin, radius } : undefined;
}

function normalAt(occ: Library, face: Shape, surface: Geom_Surface, u: number, v: number): Vec3 {
  const [point, alongU, alongV] = [new occ.gp_Pnt_1(), new occ.gp_Vec_1(), new occ.gp_Vec_1()];
  surface.D1(u, v, point, alongU, alongV);
  const normal = unit(cross(vectorOf(alongU), vectorOf(alongV)));
  return times(normal, isTurned(occ, face) ? -1 : 1);
}

/** How far the face reaches on its surface. */
export function boundsOf(
  occ: Library,
  face: Shape,
): [left: number, right: number, low: number, high: number] {
  const bounds = Array.from({ length: 4 }, () => ({ current: 0 }));
  const [left, right, low, high] = bounds as unknown as [number, number, number, number];
  occ.BRepTools.UVBounds_1(occ.TopoDS.Face_1(face), left, right, low, high);
  return bounds.map(({ current }) => current) as [number, number, number, number];
}

/** Whether the body lies on the side to which the surface itself looks. */
export function isTurned(occ: Library, face: Shape): boolean {
  const orientations = occ.TopAbs_Orientation as unknown as TopAbs_Orientation;
  return face.Orientation_1() === orientations.TopAbs_REVERSED;
}

/** The area of a face, or of its triangles. The library's quick way is exact but for free forms, where it is off by up to 1 %. */
export function areaOf(
  occ: Library,
  face: Shape,
  of: 'surface' | 'free form' | 'triangles' = 'surface',
): number {
  const figures = new occ.GProp_GProps_1();
  if (of === 'free form') occ.BRepGProp.SurfaceProperties_2(face, figures, 1e-9, false);
  else occ.BRepGProp.SurfaceProperties_1(face, figures, false, of === 'triangles');
  const area = figures.Mass();
  figures.delete();
  return area;
}
