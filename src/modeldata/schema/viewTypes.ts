// The accessors of each table's view, named after its fields just as the schema spells them.
import type { FieldsOf, MemberOf, NumberVector, TableName, Tables, UnionName, UnionVector } from './types.ts';
import type { TableView } from './view.ts';

/** A 64-bit integer in signed halves: a number counts exactly only up to 2^53. */
type Long = { low: number; high: number };

type Text<Args extends unknown[]> = {
  (...args: Args): string | null;
  (...args: [...Args, encoding: 'bytes']): Uint8Array | null;
};

type Single<Type> = Type extends 'int' | 'double'
  ? () => number
  : Type extends 'bool'
    ? () => boolean
    : Type extends 'long'
      ? () => Long
      : Type extends 'string'
        ? Text<[]>
        : Type extends TableName
          ? (view?: View<Type>) => View<Type> | null
          : Type extends UnionName
            ? (view?: View<MemberOf<Type>>) => View<MemberOf<Type>> | null
            : never;

type Entry<Type> = Type extends NumberVector
  ? (index: number) => number
  : Type extends '[string]'
    ? Text<[index: number]>
    : Type extends `[${infer Of extends TableName}]`
      ? (index: number, view?: View<Of>) => View<Of> | null
      : Type extends `[${infer Of extends UnionName}]`
        ? (index: number, view?: View<MemberOf<Of>>) => View<MemberOf<Of>> | null
        : never;

type NumberArray<Type> = Type extends '[double]'
  ? Float64Array
  : Type extends '[float]'
    ? Float32Array
    : Type extends '[int]'
      ? Int32Array
      : never;

type ViewOf<Fields> = {
  readonly [F in keyof Fields]: Fields[F] extends `[${string}]` ? Entry<Fields[F]> : Single<Fields[F]>;
} & {
  readonly [F in FieldsOf<Fields, `[${string}]`> as `${F}Length`]: () => number;
} & {
  readonly [F in FieldsOf<Fields, NumberVector> as `${F}Array`]: () => NumberArray<Fields[F]> | null;
} & {
  readonly [F in FieldsOf<Fields, UnionName> as `${F}Type`]: () => number;
} & {
  readonly [F in FieldsOf<Fields, UnionVector> as `${F}Type`]: (index: number) => number;
} & {
  readonly [F in FieldsOf<Fields, UnionVector> as `${F}TypeLength`]: () => number;
} & {
  readonly [F in FieldsOf<Fields, UnionVector> as `${F}TypeArray`]: () => Uint8Array | null;
};

export type View<T extends TableName> = T extends TableName ? TableView & ViewOf<Tables[T]> : never;
