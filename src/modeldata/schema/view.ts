// Typed views on the tables of a message. A view reads in place and copies nothing.
import { type Field, isOffset, type Kind, layout, sizes } from './layout.ts';
import type { MessageBytes } from './MessageBytes.ts';
import type { TableName } from './types.ts';

export class TableView {
  declare readonly table: TableName;
  // Only declared, because views are made by the million.
  declare message: MessageBytes;
  declare position: number;

  constructor(message: MessageBytes, position: number) {
    this.message = message;
    this.position = position;
  }
}

type Member = TableName | 'NONE' | undefined;
/** A view to lay on the table instead of a new one, or the wish for a text's bytes. */
type Option = TableView | 'bytes' | undefined;
type Read = (message: MessageBytes, at: number, member: Member, option: Option) => unknown;

const readTable: Read = (message, at, member, view) => {
  if (member === undefined || member === 'NONE') return null;
  const position = message.follow(at);
  if (!(view instanceof TableView)) return new (viewClass(member))(message, position);
  view.message = message;
  view.position = position;
  return view;
};

const reads: Record<Kind, Read> = {
  int: ({ data }, at) => data.getInt32(at, true),
  long: ({ data }, at) => ({ low: data.getInt32(at, true), high: data.getInt32(at + 4, true) }),
  double: ({ data }, at) => data.getFloat64(at, true),
  float: ({ data }, at) => data.getFloat32(at, true),
  bool: ({ data }, at) => data.getUint8(at) !== 0,
  ubyte: ({ data }, at) => data.getUint8(at),
  string: (message, at, _, option) => (option === 'bytes' ? message.rawText(at) : message.text(at)),
  table: readTable,
  union: readTable,
};

const absent: Record<Kind, unknown> = {
  int: 0,
  long: { low: 0, high: 0 },
  double: 0,
  float: 0,
  bool: false,
  ubyte: 0,
  string: null,
  table: null,
  union: null,
};

type Accessors = Record<string, (this: TableView, ...args: never[]) => unknown>;

// A large model asks for its ids and its tables millions of times. These do what the accessors below do for any field,
// without asking for its kind again.

const number = ({ name, entry }: Field): Accessors => ({
  [name]() {
    const at = this.message.field(this.position, entry);
    return at === 0 ? 0 : this.message.data.getInt32(at, true);
  },
});

function table({ name, entry, members }: Field): Accessors {
  let View: typeof TableView | undefined;
  return {
    [name](view: Option) {
      const { message } = this;
      const at = message.field(this.position, entry);
      if (at === 0) return null;
      if (view instanceof TableView) return readTable(message, at, members[0], view);
      View ??= viewClass(members[0] as TableName);
      return new View(message, message.follow(at));
    },
  };
}

function accessors(field: Field): Accessors {
  const { name, entry, kind, members } = field;
  if (!field.vector && kind === 'int') return number(field);
  if (!field.vector && kind === 'table') return table(field);
  const read = reads[kind];
  const place = ({ message, position }: TableView) => message.field(position, entry);

  /** The table behind a value: the only one, or the one that a union's tag names. */
  function member({ message, position }: TableView, index?: number): Member {
    if (kind !== 'union') return members[0];
    const tags = message.field(position, entry - 2);
    if (tags === 0) return undefined;
    return members[message.data.getUint8(index === undefined ? tags : message.entry(tags, index, 1))];
  }

  if (!field.vector)
    return {
      [name](option: Option) {
        const at = place(this);
        return at === 0 ? absent[kind] : read(this.message, at, member(this), option);
      },
    };
  return {
    [name](index: number, option: Option) {
      const at = place(this);
      if (at === 0) return absent[kind];
      return read(this.message, this.message.entry(at, index, sizes[kind]), member(this, index), option);
    },
    [`${name}Length`]() {
      return this.message.length(place(this));
    },
    [`${name}List`]() {
      return list(this, field);
    },
    ...(!isOffset(kind) && {
      [`${name}Array`]() {
        const at = place(this);
        return at === 0 ? null : this.message.numbers(at, kind);
      },
      [`${name}Triple`]() {
        const at = place(this);
        return at === 0 ? null : this.message.triple(at, kind);
      },
    }),
  };
}

/** All entries of a vector. Those of tables are found without looking the vector up again for each. */
function list(view: TableView, { name, entry, kind, members }: Field): unknown[] {
  const { message } = view;
  const at = message.field(view.position, entry);
  const entries = new Array<unknown>(message.length(at));
  if (kind !== 'table') {
    const read = (view as unknown as Record<string, (index: number) => unknown>)[name];
    for (let i = 0; i < entries.length; i += 1) entries[i] = read?.call(view, i);
    return entries;
  }
  const View = viewClass(members[0] as TableName);
  const first = message.entry(at, 0, 4);
  for (let i = 0; i < entries.length; i += 1) entries[i] = new View(message, message.follow(first + 4 * i));
  return entries;
}

const classes = new Map<TableName, typeof TableView>();

/** A class is made when its table is first met. */
export function viewClass(table: TableName): typeof TableView {
  const known = classes.get(table);
  if (known) return known;
  const made = class extends TableView {};
  Object.assign(made.prototype, { table });
  for (const field of layout(table)) Object.assign(made.prototype, accessors(field));
  classes.set(table, made);
  return made;
}
