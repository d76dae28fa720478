import { MessageBytes } from './MessageBytes.ts';
import type { TableName } from './types.ts';
import { verify } from './verify.ts';
import { viewClass } from './view.ts';
import type { View } from './viewTypes.ts';

/**
 * The root table of a message, checked as a whole: a DamagedMessage is thrown rather than a read that leaves the
 * bytes. `start` is 4 behind a size prefix.
 */
export function rootView<T extends TableName>(table: T, bytes: Uint8Array, start = 0): View<T> {
  const message = new MessageBytes(bytes);
  verify(message, table, start);
  return new (viewClass(table))(message, message.follow(start)) as View<T>;
}
