// The binary form of a message.
import { Builder } from 'flatbuffers';
import { type Field, isOffset, type Kind, layout, sizes } from '../../../src/modeldata/schema/layout.ts';
import type { TableName } from '../../../src/modeldata/schema/types.ts';
import { memberOf, type PlainMessage, type PlainRecord } from './records.ts';

function writeVector(builder: Builder, kind: Kind, values: ArrayLike<number>): number {
  builder.startVector(sizes[kind], values.length, sizes[kind]);
  for (let at = values.length - 1; at >= 0; at -= 1) {
    const value = values[at] ?? 0;
    if (kind === 'double') builder.addFloat64(value);
    else if (kind === 'float') builder.addFloat32(value);
    else if (kind === 'int') builder.addInt32(value);
    else if (kind === 'ubyte') builder.addInt8(value);
    else builder.addOffset(value);
  }
  return builder.endVector();
}

/** Writes a text or a table and gives its offset. */
function writeApart(builder: Builder, { kind, members }: Field, value: unknown): number {
  if (kind !== 'string')
    return writeTable(builder, memberOf(members, value as PlainRecord), value as PlainRecord);
  return builder.createString(typeof value === 'string' ? value : JSON.stringify(value));
}

/** Gives what stands in the field itself: its value, or the offset at which the value was written. */
function placed(builder: Builder, field: Field, value: unknown): unknown {
  if (!field.vector) return isOffset(field.kind) ? writeApart(builder, field, value) : value;
  if (!isOffset(field.kind)) return writeVector(builder, field.kind, value as ArrayLike<number>);
  const offsets = (value as readonly unknown[]).map(entry => writeApart(builder, field, entry));
  return writeVector(builder, field.kind, offsets);
}

/** Gives the numbers that tell which member of the union each value is. */
function tagsOf({ vector, members }: Field, value: unknown): unknown {
  const tag = (entry: unknown) => members.indexOf(memberOf(members, entry as PlainRecord));
  return vector ? (value as readonly unknown[]).map(tag) : tag(value);
}

function writeTable(builder: Builder, table: TableName, record: PlainRecord): number {
  const fields = layout(table);
  const values = fields.map((field, id) => {
    const union = field.kind === 'ubyte' ? fields[id + 1] : undefined;
    const value = record[union?.name ?? field.name];
    if (value === undefined || value === null) return undefined;
    return placed(builder, field, union ? tagsOf(union, value) : value);
  });
  builder.startObject(fields.length);
  for (const [id, value] of values.entries()) {
    const field = fields[id];
    if (!field || value === undefined) continue;
    if (field.vector || isOffset(field.kind)) builder.addFieldOffset(id, Number(value), 0);
    else if (field.kind === 'long') builder.addFieldInt64(id, BigInt(value as number), 0n);
    else if (field.kind === 'double') builder.addFieldFloat64(id, Number(value), 0);
    else if (field.kind === 'int') builder.addFieldInt32(id, Number(value), 0);
    else builder.addFieldInt8(id, Number(value), 0);
  }
  return builder.endObject();
}

export function writeFlatBuffer(message: PlainMessage): Uint8Array {
  const builder = new Builder(1024);
  builder.finish(writeTable(builder, 'FlatBufferDoc', message));
  return builder.asUint8Array();
}
