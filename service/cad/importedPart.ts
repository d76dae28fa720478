// An imported part as the kernel holds it: one feature, and the bodies that it brought.
import { boxAround } from '../model/geometry/Box.ts';
import { minus } from '../model/geometry/vector.ts';
import type { IdOf } from '../model/messages/Ids.ts';
import type { PartModel } from '../model/part/models.ts';
import type { PartPieces } from '../model/part/PartPieces.ts';
import type { CadBody, CadPart } from './CadModel.ts';
import { type Pieces, piecesOf } from './pieces.ts';

const feature = 'import';
const keyOf = (place: number) => `body${place + 1}`;

export function importedPart({ name: ofPart, bodies }: CadPart): PartModel {
  const shown = bodies.filter(({ faces, edges = [], mesh }) => faces.length > 0 || edges.length > 0 || mesh);
  const only = onlyBody(shown);
  /** Made once for each open document: what is still the same record needn't be compared with what was sent. */
  const made = new WeakMap<IdOf, readonly Pieces[]>();
  const piecesIn = (part: PartPieces) => {
    const from = part.feature(feature);
    const pieces =
      made.get(part.idOf) ??
      bodies.map((body, i) => piecesOf(body, piece => part.idOf(`${keyOf(i)}/${piece}`), from));
    made.set(part.idOf, pieces);
    return pieces;
  };
  return {
    features: [{ key: feature, type: 'Import', name: '导入1' }],
    planeHalf: planeHalf(bodies),
    hasFixedMesh: true,
    build(part) {
      if (!part.has(feature)) return;
      for (const [i, pieces] of piecesIn(part).entries()) {
        const [key, body] = [keyOf(i), bodies[i]];
        // A body without anything to show gets an id, too, because those of the others follow it.
        const id = part.idOf(key);
        if (!body || !shown.includes(body)) continue;
        const { name, color, opacity = 1, hidden = false, mass } = body;
        const look = { ...(color && { Color: color }), Opacity: String(opacity) };
        const ownName = name || (body === only && ofPart) || `实体${i + 1}`;
        part.body(key, pieces.type, { name: ownName, look, hidden, feature }, pieces);
        for (const [face, area] of pieces.areas) part.exact.set(face, { area });
        if (mass) part.exact.set(id, mass);
      }
    },
  };
}

/** The only body of a part. Axes and other curves may lie beside it. */
function onlyBody(shown: readonly CadBody[]): CadBody | undefined {
  const solid = shown.filter(({ faces, mesh }) => faces.length > 0 || mesh);
  const [only, ...others] = solid.length > 0 ? solid : shown;
  return others.length > 0 ? undefined : only;
}

/** The standard planes are a little larger than the part. */
function planeHalf(bodies: readonly CadBody[]): number {
  const lists = bodies.flatMap(({ faces, edges = [], mesh }) => [
    ...faces.map(face => face.mesh.V),
    ...(faces.length ? [] : edges.map(({ points }) => points)),
    ...(mesh ? [mesh.V] : []),
  ]);
  const { low, high } = boxAround(lists);
  const width = Math.max(...minus(high, low));
  return width > 0 && width < Infinity ? 0.6 * width : 100;
}
