// The table list, resolved once: what a field holds, where it stands, which tables lie behind it.
import { tables, unions } from './tables.generated.ts';
import type { TableName, UnionName } from './types.ts';

export type Kind = 'int' | 'long' | 'double' | 'float' | 'bool' | 'ubyte' | 'string' | 'table' | 'union';

export type Field = {
  readonly name: string;
  /** Where the field's entry stands in the vtable. The tag of a union is a field of its own, right before it. */
  readonly entry: number;
  readonly kind: Kind;
  readonly vector: boolean;
  /** The tables that the value can be: one for a table, by their tags for a union. */
  readonly members: readonly (TableName | 'NONE')[];
  /** A text that holds JSON; the JSON form has the object itself in its place. */
  readonly json: boolean;
};

/** Bytes that a value takes in its place; strings, tables and unions stand there as offsets. */
export const sizes: Record<Kind, number> = {
  int: 4,
  long: 8,
  double: 8,
  float: 4,
  bool: 1,
  ubyte: 1,
  string: 4,
  table: 4,
  union: 4,
};

/** Whether values of this kind stand elsewhere, with an offset in their place. */
export function isOffset(kind: Kind): boolean {
  return kind === 'string' || kind === 'table' || kind === 'union';
}

const jsonTexts = new Set(['ParamData', 'MeasureInforData.Value', 'IdData.Value']);

function resolve(table: TableName): Field[] {
  const declared: Record<string, string> = tables[table];
  const fields: Field[] = [];
  const add = (field: Omit<Field, 'entry' | 'json'>) => {
    const json = jsonTexts.has(field.name) || jsonTexts.has(`${table}.${field.name}`);
    fields.push({ ...field, entry: 4 + 2 * fields.length, json });
  };
  for (const [name, type] of Object.entries(declared)) {
    const vector = type.startsWith('[');
    const of = vector ? type.slice(1, -1) : type;
    if (of in unions) {
      add({ name: `${name}Type`, kind: 'ubyte', vector, members: [] });
      add({ name, kind: 'union', vector, members: unions[of as UnionName] });
    } else if (of in tables) add({ name, kind: 'table', vector, members: [of as TableName] });
    else add({ name, kind: of as Kind, vector, members: [] });
  }
  return fields;
}

const layouts: Partial<Record<TableName, readonly Field[]>> = {};

export function layout(table: TableName): readonly Field[] {
  layouts[table] ??= resolve(table);
  return layouts[table];
}
