// Area, volume and centre of gravity of bodies.
import { extrapolated } from '../detail.ts';
import { areaOf, type Mesh, triangles, volumeOf } from '../mesh.ts';
import type { Plain } from '../records.ts';
import { add, cross, dot, type Frame, place, times, type Vec3 } from '../vector.ts';
import type { Twice } from './content.ts';

type Mass = { readonly area: number; readonly volume: number; readonly center: Vec3 };

function roughMass(meshes: readonly Mesh[]) {
  let moment: Vec3 = [0, 0, 0];
  for (const mesh of meshes)
    for (const [a, b, c] of triangles(mesh))
      moment = add(moment, times(add(add(a, b), c), dot(a, cross(b, c)) / 24));
  const sum = (measure: (mesh: Mesh) => number) => meshes.reduce((total, mesh) => total + measure(mesh), 0);
  return [sum(areaOf), sum(volumeOf), ...moment] as const;
}

/** Weighs the bodies with the given ids, or all when there are none. Hidden bodies count only if `hidden` is set. */
export function massOf({ drawn, fine }: Twice, ids: readonly number[], hidden: boolean): Mass {
  const faces = [...drawn.entities.values()]
    .filter(({ ID = 0, Visible }) => (ids.length === 0 || ids.includes(ID)) && (Visible || hidden))
    .flatMap(({ TopoData }) => TopoData?.Faces ?? []);
  const [coarse, close] = [drawn, fine].map(({ elements }) =>
    roughMass(faces.flatMap(({ ID = 0 }) => (elements.get(ID)?.D ?? []) as Mesh[])),
  );
  const [area = 0, volume = 0, ...moment] = (coarse ?? []).map((value, i) =>
    extrapolated(value, close?.[i] ?? value),
  );
  return { area, volume, center: times(moment as unknown as Vec3, 1 / (volume || 1)) };
}

export const placed = (mass: Mass, frame: Frame): Mass => ({ ...mass, center: place(frame, mass.center) });

export function together(masses: readonly Mass[]): Plain<'MassPropertyData'> {
  const sum = (of: (mass: Mass) => number) => masses.reduce((total, mass) => total + of(mass), 0);
  const Volume = sum(({ volume }) => volume);
  const BaryCenter = [0, 1, 2].map(
    axis => sum(({ volume, center }) => volume * (center[axis] ?? 0)) / (Volume || 1),
  );
  return { kind: 'MassPropertyData', BaryCenter, Area: sum(({ area }) => area), Volume };
}
