// The schema's tables and fields as types, read off the generated table list.
import type { tables, unions } from './tables.generated.ts';

export type Tables = typeof tables;
export type TableName = keyof Tables;
export type UnionName = keyof typeof unions;
export type MemberOf<U extends UnionName> = Exclude<(typeof unions)[U][number], 'NONE'>;

export type Scalar = 'int' | 'long' | 'double' | 'bool';
export type NumberVector = '[double]' | '[int]' | '[float]';
export type TableVector = `[${TableName}]`;
export type UnionVector = `[${UnionName}]`;

/** The names of a table's fields that have the type. */
export type FieldsOf<Fields, Type> = {
  [F in keyof Fields]: Fields[F] extends Type ? F : never;
}[keyof Fields] &
  string;

/** The names of all fields that have the type in some table. */
export type AnyField<Type> = { [T in TableName]: FieldsOf<Tables[T], Type> }[TableName];

/** The tables that have the field with the type. */
export type TablesWith<F extends string, Type = unknown> = {
  [T in TableName]: F extends keyof Tables[T] ? (Tables[T][F] extends Type ? T : never) : never;
}[TableName];

/** The type that a field has in a table. */
export type TypeOf<T extends TableName, F extends string> = T extends TableName
  ? F extends keyof Tables[T]
    ? Tables[T][F]
    : never
  : never;
