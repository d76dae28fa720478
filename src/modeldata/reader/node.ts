// What the getters take and give. A node is a table of a message in either form: a view on its bytes, or an object
// of its JSON tree. Nobody looks inside; the getters are asked.
import type { MemberOf, NumberVector, TableName, TypeOf, UnionName } from '../schema/types.ts';

declare const table: unique symbol;
export interface Node<T extends TableName> {
  readonly [table]: T;
}

/** A message: the root of all its tables. */
export type Message = Node<'FlatBufferDoc'>;

/** What an earlier getter gives when there is nothing. Getters accept it, so calls can be chained. */
export type Nothing = undefined | null | false | 0 | '';

/** A list of numbers: a view on the message's bytes, or an array of its JSON tree. */
export interface Numbers extends Iterable<number> {
  readonly length: number;
  readonly [index: number]: number;
}

/** A point or a direction. */
export type Triple = readonly [x: number, y: number, z: number];

/** Numbers of a mesh: in the JSON form they may be token text, which `decode` turns back. */
export type EncodedNumbers = Numbers | string | readonly string[];

type ValueOf<Type> = Type extends 'int' | 'long' | 'double'
  ? number
  : Type extends 'bool'
    ? boolean
    : Type extends 'string'
      ? string
      : Type extends TableName
        ? Node<Type>
        : Type extends UnionName
          ? Node<MemberOf<Type>>
          : Type extends NumberVector
            ? Numbers
            : Type extends '[string]'
              ? string[]
              : Type extends `[${infer Entry extends TableName}]`
                ? Node<Entry>[]
                : never;

/** What a field holds in the tables that a node may be. */
export type Value<T extends TableName, F extends string> = ValueOf<TypeOf<T, F>>;
