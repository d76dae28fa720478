// Area, volume and centre of gravity of bodies.
import { extrapolated } from '../geometry/fineness.ts';
import type { Mesh } from '../geometry/mesh.ts';
import { type Frame, place, times, type Vec3 } from '../geometry/vector.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { bentMass } from './bentMass.ts';
import { bitsOf } from './changedMass.ts';
import type { Twice } from './measurableIn.ts';
import { roughMass } from './roughMass.ts';

type Mass = { readonly area: number; readonly volume: number; readonly center: Vec3 };

/** Weighs the bodies with the given ids, or all when there are none. Hidden bodies count only if `hidden` is set. */
export const massesOf = (part: Twice, ids: readonly number[], hidden: boolean): Mass[] =>
  [...part.drawn.entities.values()]
    .filter(({ ID = 0, Visible }) => (ids.length === 0 || ids.includes(ID)) && (Visible || hidden))
    .filter(({ ID = 0, TopoData }) => TopoData?.Faces?.length || part.drawn.exact.has(ID))
    .map(body => exactMass(part.drawn, body) ?? bentBody(part, body) ?? meshMass(part, body));

function exactMass({ exact }: Twice['drawn'], { ID = 0 }: Plain<'EntityData'>): Mass | undefined {
  const { area = 0, volume, center } = exact.get(ID) ?? {};
  return volume === undefined || !center ? undefined : { area, volume, center };
}

/** Where nothing is known of finer chords, normals tell how a body bends. */
function bentBody({ drawn, fine }: Twice, { Type, TopoData }: Plain<'EntityData'>): Mass | undefined {
  if (drawn !== fine || Type === EntityKind.SHELL) return undefined;
  const bits = (TopoData?.Faces ?? []).flatMap(face => bitsOf(face, drawn.elements));
  const [area, volume, ...moment] = bentMass(bits);
  return { area, volume, center: times(moment, 1 / (volume || 1)) };
}

function meshMass({ drawn, fine }: Twice, { Type, TopoData }: Plain<'EntityData'>): Mass {
  const faces = TopoData?.Faces ?? [];
  // Not a number if the area of a face is unknown.
  const exactArea = faces.reduce((sum, { ID = 0 }) => sum + (drawn.exact.get(ID)?.area ?? Number.NaN), 0);
  const [coarse, close] = [drawn, fine].map(({ elements }) =>
    roughMass(faces.flatMap(({ ID = 0 }) => (elements.get(ID)?.D ?? []) as Mesh[])),
  );
  const [area = 0, volume = 0, ...moment] = (coarse ?? []).map((value, i) =>
    extrapolated(value, close?.[i] ?? value),
  );
  const center = times(moment as unknown as Vec3, 1 / (volume || 1));
  // An open shell encloses nothing.
  return { area: exactArea || area, volume: Type === EntityKind.SHELL ? 0 : volume, center };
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
