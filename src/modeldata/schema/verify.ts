// The one check of a message's offsets and lengths. What passes it is read without leaving the message's bytes.
import { isOffset, layout, sizes } from './layout.ts';
import type { MessageBytes } from './MessageBytes.ts';
import type { TableName } from './types.ts';

/** Instance trees are the only tables that can be nested without end. Real ones have about ten levels. */
const deepest = 500;

/** A field that leads to other things: an offset to a text, a table, the member of a union, or a vector. */
type Link = {
  name: string;
  /** Where the offset stands in the table, and where the tag of a union does. */
  offset: number;
  tags: number;
  /** Of a vector's entry; 0 for a single thing. */
  size: number;
  /** The tables to which it can lead, by their tags. */
  kinds: readonly (Kind | undefined)[];
  text: boolean;
};

/** What a vtable says of its tables: the bytes that they take, and where they lead. */
type Shape = { vtable: number; size: number; links: readonly Link[] };

/** The tables of one name. They mostly share their vtable, so it is read once for thousands of them. */
type Kind = { name: TableName; shapes: Map<number, Shape>; last?: Shape };

const entryOf = (name: string) => layout('DiscreteInforData').find(field => field.name === name)?.entry ?? 0;
const mesh = { points: entryOf('V'), corners: entryOf('I'), triangles: entryOf('FN') };

export class DamagedMessage extends Error {
  override readonly name = 'DamagedMessage';
}

/** Throws a DamagedMessage unless the table to which the offset at this place leads is sound, with all below it. */
export function verify(message: MessageBytes, root: TableName, place = 0): void {
  const { bytes, data } = message;
  const end = bytes.length;
  // Several offsets may lead to one table: the faces of a body can share their appearance. It is then checked once
  // for each. But a few dozen that meet again and again could keep a reader busy for years.
  let offsetsLeft = 4 * end;
  const kinds: Partial<Record<TableName, Kind>> = {};

  function within(start: number, size: number): void {
    if (start < 0 || start + size > end) throw new DamagedMessage(`${size} bytes at ${start} lie outside`);
  }

  function follow(at: number): number {
    offsetsLeft -= 1;
    if (offsetsLeft < 0) throw new DamagedMessage('a message that unfolds without end');
    within(at, 4);
    return at + data.getUint32(at, true);
  }

  /** The number of entries of a vector or text, all of them within the message. */
  function span(start: number, size: number): number {
    within(start, 4);
    const length = data.getUint32(start, true);
    within(start + 4, length * size);
    return length;
  }

  function kindOf(name: TableName): Kind {
    kinds[name] ??= { name, shapes: new Map() };
    return kinds[name];
  }

  function shapeOf(kind: Kind, vtable: number): Shape {
    if (kind.last?.vtable === vtable) return kind.last;
    const shape = kind.shapes.get(vtable) ?? readShape(kind.name, vtable);
    kind.shapes.set(vtable, shape);
    kind.last = shape;
    return shape;
  }

  function readShape(name: TableName, vtable: number): Shape {
    within(vtable, 4);
    const length = data.getUint16(vtable, true);
    if (length < 4 || length % 2 === 1) throw new DamagedMessage(`a vtable of ${length} bytes`);
    within(vtable, length);
    const offsetOf = (entry: number) => (entry < length ? data.getUint16(vtable + entry, true) : 0);
    const links: Link[] = [];
    let size = 4;
    for (const field of layout(name)) {
      const offset = offsetOf(field.entry);
      if (offset === 0) continue;
      const { name, kind, vector, members } = field;
      const link = vector || isOffset(kind);
      size = Math.max(size, offset + (link ? 4 : sizes[kind]));
      if (!link) continue;
      links.push({
        name,
        offset,
        tags: kind === 'union' ? offsetOf(field.entry - 2) : 0,
        size: vector ? sizes[kind] : 0,
        kinds: members.map(member => (member === 'NONE' ? undefined : kindOf(member))),
        text: kind === 'string',
      });
    }
    return { vtable, size, links };
  }

  function table(kind: Kind, start: number, depth: number): void {
    if (depth > deepest) throw new DamagedMessage('tables nested without end');
    within(start, 4);
    const { size, links } = shapeOf(kind, start - data.getInt32(start, true));
    within(start, size);
    if (kind.name === 'DiscreteInforData') triangles(start);
    // A plain loop, because a large model has millions of links.
    for (let i = 0; i < links.length; i += 1) {
      const link = links[i] as Link;
      const tags = link.tags && start + link.tags;
      if (link.size > 0) vector(link, start + link.offset, tags, depth);
      else target(link, start + link.offset, tags && data.getUint8(tags), depth);
    }
  }

  /** A mesh without a list of corners has only a count. A wrong one would fill the memory with triangles. */
  function triangles(start: number): void {
    const count = message.field(start, mesh.triangles);
    if (count === 0 || message.field(start, mesh.corners) !== 0) return;
    const points = message.field(start, mesh.points);
    const most = points === 0 ? 0 : span(follow(points), 4) / 3;
    if (data.getInt32(count, true) > most) throw new DamagedMessage('more triangles than vertices');
  }

  function vector(link: Link, place: number, tags: number, depth: number): void {
    const start = follow(place);
    const length = span(start, link.size);
    if (!link.text && link.kinds.length === 0) return;
    const union = link.kinds.length > 1;
    if (union && length !== message.length(tags))
      throw new DamagedMessage(`${link.name} has another number of tags than of values`);
    for (let index = 0; index < length; index += 1)
      target(link, start + 4 + 4 * index, union ? data.getUint8(message.entry(tags, index, 1)) : 0, depth);
  }

  /** What an offset leads to: a text, a table, or the member of a union that the tag names. */
  function target({ kinds, text }: Link, place: number, tag: number, depth: number): void {
    const start = follow(place);
    const kind = kinds[tag];
    if (kind) table(kind, start, depth + 1);
    else if (text) span(start, 1);
  }

  table(kindOf(root), follow(place), 0);
}
