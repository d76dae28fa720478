// The faces of bodies, and the edges around them.
import { remembered } from '../geometry/remembered.ts';
import { type Frame, place, pointsOf, WORLD } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import type { Course } from './bitsOf.ts';

export type Face = NonNullable<Plain<'SolidSketchTopoData'>['Faces']>[number];

/** The faces of all bodies by their ids. A body that is selected as a whole is measured by each of its faces. */
export const facesOf = remembered((entities: ReadonlyMap<number, Plain<'EntityData'>>) => {
  const faces = [...entities.values()].flatMap(({ TopoData }) => TopoData?.Faces ?? []);
  return new Map(faces.map(face => [face.ID ?? 0, face]));
});

/** The edges of a face. */
export const outlineOf = (
  { Loops = [] }: Face,
  elements: ReadonlyMap<number, Plain<'ElementData'>>,
  frame: Frame = WORLD,
): Course[] =>
  Loops.flatMap(({ Coedges = [] }) => Array.from(Coedges)).map(edge => {
    const { A, D } = elements.get(edge) ?? {};
    const { R, CP } = (A?.Curve ?? {}) as Plain<'AttributeArcData'>;
    const [points, center] = [D?.[0]?.V, R ? CP : []].map(list =>
      pointsOf(list ?? []).map(at => place(frame, at)),
    );
    return { points: points ?? [], center: center?.[0] };
  });
