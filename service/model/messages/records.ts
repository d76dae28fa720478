// Messages as plain records. The local service and the tests write them so, then they take one of the two wire forms.

import { tables } from '../../../src/modeldata/schema/tables.generated.ts';
import type {
  MemberOf,
  NumberVector,
  TableName,
  Tables,
  UnionName,
} from '../../../src/modeldata/schema/types.ts';

type PlainValue<Type> = Type extends 'int' | 'double'
  ? number
  : Type extends 'long'
    ? number | bigint
    : Type extends 'bool'
      ? boolean
      : Type extends 'string'
        ? string
        : Type extends NumberVector
          ? ArrayLike<number>
          : Type extends '[string]'
            ? readonly string[]
            : Type extends TableName
              ? Plain<Type>
              : Type extends UnionName
                ? Plain<MemberOf<Type>>
                : Type extends `[${infer Entry extends TableName | UnionName}]`
                  ? readonly PlainValue<Entry>[]
                  : never;

/** Fields that hold JSON take the object itself. */
type JsonText = 'ParamData' | 'MeasureInforData.Value' | 'IdData.Value';

type PlainField<T extends TableName, F extends keyof Tables[T] & string> = F extends JsonText
  ? Record<string, unknown>
  : `${T}.${F}` extends JsonText
    ? Record<string, unknown>
    : PlainValue<Tables[T][F]>;

/** Only the JSON form brings the topology ids of elements. */
type JsonOnly<T> = T extends 'ElementData' ? { TID?: string; TopoId?: string } : unknown;

/**
 * A record of a table. Its fields tell which member of a union it is; where they fit several, `kind` names it.
 */
export type Plain<T extends TableName> = T extends TableName
  ? { [F in keyof Tables[T] & string]?: PlainField<T, F> | undefined } & { kind?: T } & JsonOnly<T>
  : never;

export type PlainMessage = Plain<'FlatBufferDoc'>;
export type PlainRecord = Readonly<Record<string, unknown>>;

/** The member of a union that a record is: the named one, else the first that has most of its fields. */
export function memberOf(members: readonly (TableName | 'NONE')[], record: PlainRecord): TableName {
  if (typeof record.kind === 'string') return record.kind as TableName;
  const known = (member: TableName) => Object.keys(record).filter(field => field in tables[member]).length;
  return members
    .filter(member => member !== 'NONE')
    .reduce((best, member) => (known(member) > known(best) ? member : best));
}
