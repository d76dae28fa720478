// Finds by its id what is measured. A part is built twice for that: as it is drawn, and with all chords halved.
import { extrapolated } from '../geometry/fineness.ts';
import { areaOf, boxOf, type Exact, type Mesh } from '../geometry/mesh.ts';
import { recordInFrame } from '../geometry/recordInFrame.ts';
import { WORLD } from '../geometry/vector.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import { type Measurable, measurableOf } from './Measurable.ts';
import { facesOf, outlineOf } from './outlineOf.ts';

type Pieces = {
  readonly elements: ReadonlyMap<number, Plain<'ElementData'>>;
  readonly entities: ReadonlyMap<number, Plain<'EntityData'>>;
  readonly exact: Pick<ReadonlyMap<number, Exact>, 'get' | 'has'>;
};
export type Twice = { readonly drawn: Pieces; readonly fine: Pieces };

const meshOf = (element: Plain<'ElementData'> | undefined) => element?.D?.[0] as Mesh;

export function measurableIn({ drawn, fine }: Twice, id: number, frame = WORLD): Measurable | undefined {
  // The world's origin is never sent: every client makes it for itself.
  const element = id === 0 ? { A: { Point: [0, 0, 0] } } : fine.elements.get(id);
  const datum = drawn.entities.get(id)?.DefData;
  if (!element && !datum) return undefined;
  const isFace = element?.D?.[0]?.T === 't';
  const face = isFace ? facesOf(fine.entities).get(id) : undefined;
  const area = () => extrapolated(areaOf(meshOf(drawn.elements.get(id))), areaOf(meshOf(element)));
  return measurableOf(recordInFrame(element ?? {}, frame), {
    outline: face?.Loops?.length ? () => outlineOf(face, fine.elements, frame) : undefined,
    area: drawn.exact.get(id)?.area ?? (isFace ? area() : 0),
    datum: recordInFrame(datum, frame),
  });
}

/** The answer about one element, in the part's own coordinates. */
export function attributeIn({ elements, entities }: Omit<Pieces, 'exact'>, id: number): PlainMessage {
  const element = elements.get(id);
  if (element) return { Status: 0, Data: { ...element, kind: 'ElementData', D: [] } };
  const datum = entities.get(id)?.DefData;
  if (!datum) return { Status: 1 };
  const { O = [], N = [], Top = 0 } = datum;
  const Box = boxOf(Array.from(O).flatMap((_, axis) => [-Top, Top].flatMap(way => shifted(O, axis, way))));
  return {
    Status: 0,
    Data: {
      kind: 'ElementData',
      ID: id,
      T: EntityKind.DATUMPLANE,
      A: { Geometry: { Box }, Surface: { kind: 'PlaneSurfaceData', Norm: N } },
    },
  };
}

const shifted = (point: ArrayLike<number>, axis: number, way: number) =>
  Array.from(point, (value, place) => (place === axis ? value + way : value));
