// Tables of a binary message as plain records. They have the shape of the JSON form; lists of numbers stay views on
// the message's bytes.
import { type Field, isOffset, layout } from '../schema/layout.ts';
import type { MemberOf, NumberVector, TableName, Tables, UnionName } from '../schema/types.ts';
import { TableView } from '../schema/view.ts';
import { ask, asksList } from './getters.ts';
import type { EncodedNumbers, Numbers } from './node.ts';

type RecordValue<Type> = Type extends 'int' | 'long' | 'double'
  ? number
  : Type extends 'bool'
    ? boolean
    : Type extends 'string'
      ? string | null
      : Type extends NumberVector
        ? Numbers | null
        : Type extends TableName
          ? RecordOf<Type>
          : Type extends UnionName
            ? RecordOf<MemberOf<Type>>
            : Type extends '[string]'
              ? string[]
              : Type extends `[${infer Entry extends TableName | UnionName}]`
                ? RecordValue<Entry>[]
                : never;

export type RecordOf<T extends TableName> = T extends TableName
  ? {
      readonly [F in keyof Tables[T]]?: F extends 'V' | 'TE'
        ? EncodedNumbers | null
        : RecordValue<Tables[T][F]>;
    }
  : never;

/** The name under which a record keeps a field; a field without one is left out. */
type Naming = (table: TableName, field: string) => string | undefined;

function fieldValue(view: TableView, { name, kind, vector, json }: Field, naming?: Naming): unknown {
  const record = (entry: unknown) => (entry instanceof TableView ? toRecord(entry, naming) : entry);
  if (vector && !isOffset(kind)) return ask(view, `${name}Array`) ?? null;
  if (vector) return (asksList(name)(view) ?? []).map(record);
  const value = ask(view, name);
  if (kind === 'long') return (value as { low: number }).low;
  if (kind !== 'string') return record(value);
  if (typeof value !== 'string') return null;
  return json ? JSON.parse(value) : value;
}

/** All fields of a table in the schema's order; the tags of unions are left out. */
export function toRecord(view: TableView, naming: Naming = (_, field) => field): Record<string, unknown> {
  const made: Record<string, unknown> = {};
  for (const field of layout(view.table)) {
    const name = field.kind === 'ubyte' ? undefined : naming(view.table, field.name);
    if (name !== undefined) made[name] = fieldValue(view, field, naming);
  }
  return made;
}
