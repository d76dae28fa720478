// Tables of a binary message as plain records. They have the shape of the JSON form; lists of numbers stay views on
// the message's bytes.
import { type Field, isOffset, layout } from '../schema/layout.ts';
import type { MemberOf, NumberVector, TableName, Tables, UnionName } from '../schema/types.ts';
import { TableView } from '../schema/view.ts';
import { ask, askList } from './getters.ts';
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

function fieldValue(view: TableView, { name, kind, vector, json }: Field): unknown {
  if (vector && !isOffset(kind)) return ask(view, `${name}Array`) ?? null;
  if (vector)
    return (askList(view, name) ?? []).map(entry => (entry instanceof TableView ? toRecord(entry) : entry));
  const value = ask(view, name);
  if (value instanceof TableView) return toRecord(value);
  if (kind === 'long') return (value as { low: number }).low;
  if (kind !== 'string') return value;
  if (typeof value !== 'string') return null;
  return json ? JSON.parse(value) : value;
}

/** All fields of a table in the schema's order; the tags of unions are left out. */
export function toRecord(view: TableView): Record<string, unknown> {
  const fields = layout(view.table).filter(({ kind }) => kind !== 'ubyte');
  return Object.fromEntries(fields.map(field => [field.name, fieldValue(view, field)]));
}
