// Copies of the numbers that edges and vertices keep. A large model has hundreds of thousands of them, and a getter for
// each number with an object for each point took a tenth of its opening.
import { DataModeType, dataMode } from '../../common/dataMode.ts';
import { type Field, layout } from '../schema/layout.ts';
import type { FieldsOf, NumberVector, TableName, Tables } from '../schema/types.ts';
import type { TableView } from '../schema/view.ts';
import type { Node, Nothing } from './node.ts';

/**
 * Puts numbers, and the first three of each vector, into `into` from `at` on, one field behind another. A missing or
 * shorter vector leaves its three places as they are.
 */
type Copy<T extends TableName> = (node: Node<T> | Nothing, into: Float64Array, at: number) => void;

function copier<T extends TableName>(
  table: T,
  names: readonly FieldsOf<Tables[T], 'double' | NumberVector>[],
): Copy<T> {
  const fields = names.map(name => layout(table).find(field => field.name === name) as Field);
  return (node, into, at) => {
    if (!node) return;
    const copy = dataMode === DataModeType.JSON ? copyMember : copyField;
    let place = at;
    for (const field of fields) {
      copy(node as never, field, into, place);
      place += field.vector ? 3 : 1;
    }
  };
}

function copyField({ message, position }: TableView, field: Field, into: Float64Array, at: number): void {
  const place = message.field(position, field.entry);
  if (field.vector) message.copyTriple(place, field.kind, into, at);
  else into[at] = place === 0 ? 0 : message.data.getFloat64(place, true);
}

function copyMember(node: Record<string, unknown>, { name }: Field, into: Float64Array, at: number): void {
  const value = node[name];
  if (typeof value === 'number') into[at] = value;
  else if (Array.isArray(value) && value.length >= 3) into.set(value.slice(0, 3), at);
}

export const copies = {
  copyPoint: copier('AttributeData', ['Point']),
  copyGeom: copier('GeomData', ['L', 'SP', 'EP', 'MP', 'SV', 'EV']),
  copyArc: copier('AttributeArcData', ['SA', 'EA', 'R', 'CP']),
};
