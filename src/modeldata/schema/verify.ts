// The one check of a message's offsets and lengths. What passes it is read without leaving the message's bytes.
import { type Field, isOffset, layout, sizes } from './layout.ts';
import type { MessageBytes } from './MessageBytes.ts';
import type { TableName } from './types.ts';

/** Instance trees are the only nesting without an end of its own; real ones are some ten levels deep. */
const deepest = 500;

/** What a vtable says of its tables: the bytes that they take, and where the offsets to other things stand. */
type Shape = { size: number; links: { field: Field; offset: number }[] };

const entryOf = (name: string) => layout('DiscreteInforData').find(field => field.name === name)?.entry ?? 0;
const mesh = { points: entryOf('V'), corners: entryOf('I'), triangles: entryOf('FN') };

export class DamagedMessage extends Error {
  override readonly name = 'DamagedMessage';
}

/** Throws a DamagedMessage unless the table to which the offset at this place leads is sound, with all below it. */
export function verify(message: MessageBytes, root: TableName, place = 0): void {
  const { bytes, data } = message;
  // Offsets may meet in one table: the faces of a body can share their appearance, and then its offsets are followed
  // once for each of them. But a few dozen that meet again and again could keep a reader busy for years.
  let offsetsLeft = 4 * bytes.length;
  const shapes: Partial<Record<TableName, Map<number, Shape>>> = {};

  function within(start: number, size: number): void {
    if (start < 0 || start + size > bytes.length)
      throw new DamagedMessage(`${size} bytes at ${start} lie outside`);
  }

  function follow(at: number): number {
    offsetsLeft -= 1;
    if (offsetsLeft < 0) throw new DamagedMessage('a message that unfolds without end');
    within(at, 4);
    return message.follow(at);
  }

  /** The number of entries of a vector or text, all of them within the message. */
  function span(start: number, size: number): number {
    within(start, 4);
    const length = data.getUint32(start, true);
    within(start + 4, length * size);
    return length;
  }

  /** Tables of one kind mostly share their vtable, so it is read once for thousands of them. */
  function shapeOf(name: TableName, vtable: number): Shape {
    shapes[name] ??= new Map();
    const known = shapes[name].get(vtable);
    if (known) return known;
    const shape = readShape(name, vtable);
    shapes[name].set(vtable, shape);
    return shape;
  }

  function readShape(name: TableName, vtable: number): Shape {
    within(vtable, 4);
    const length = data.getUint16(vtable, true);
    if (length < 4 || length % 2 === 1) throw new DamagedMessage(`a vtable of ${length} bytes`);
    within(vtable, length);
    const shape: Shape = { size: 4, links: [] };
    for (const field of layout(name)) {
      const offset = field.entry < length ? data.getUint16(vtable + field.entry, true) : 0;
      if (offset === 0) continue;
      const link = field.vector || isOffset(field.kind);
      shape.size = Math.max(shape.size, offset + (link ? 4 : sizes[field.kind]));
      if (link) shape.links.push({ field, offset });
    }
    return shape;
  }

  function table(name: TableName, start: number, depth: number): void {
    if (depth > deepest) throw new DamagedMessage('tables nested without end');
    within(start, 4);
    const { size, links } = shapeOf(name, start - data.getInt32(start, true));
    within(start, size);
    if (name === 'DiscreteInforData') triangles(start);
    for (const { field, offset } of links) {
      const at = start + offset;
      const tags = field.kind === 'union' ? message.field(start, field.entry - 2) : 0;
      if (field.vector) vector(field, at, tags, depth);
      else target(field, at, tags === 0 ? 0 : data.getUint8(tags), depth);
    }
  }

  /** Without a list of its corners a mesh is given by a count: a false one would fill the memory with triangles. */
  function triangles(start: number): void {
    const count = message.field(start, mesh.triangles);
    if (count === 0 || message.field(start, mesh.corners) !== 0) return;
    const points = message.field(start, mesh.points);
    const most = points === 0 ? 0 : span(follow(points), 4) / 3;
    if (data.getInt32(count, true) > most) throw new DamagedMessage('more triangles than vertices');
  }

  function vector(field: Field, place: number, tags: number, depth: number): void {
    const { kind } = field;
    const start = follow(place);
    const length = span(start, sizes[kind]);
    if (kind === 'union' && length !== message.length(tags))
      throw new DamagedMessage(`${field.name} has another number of tags than of values`);
    if (!isOffset(kind)) return;
    for (let index = 0; index < length; index += 1) {
      const tag = kind === 'union' ? data.getUint8(message.entry(tags, index, 1)) : 0;
      target(field, start + 4 + 4 * index, tag, depth);
    }
  }

  /** What an offset leads to: a text, a table, or the member of a union that the tag names. */
  function target({ kind, members }: Field, place: number, tag: number, depth: number): void {
    const start = follow(place);
    const member = members[tag];
    if (kind === 'string') span(start, 1);
    else if (member && member !== 'NONE') table(member, start, depth + 1);
  }

  table(root, follow(place), 0);
}
