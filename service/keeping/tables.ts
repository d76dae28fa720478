// The service's records as rows of text. Comparing them shows what a request has changed, wherever it did so.
export type Table = unknown[] | Map<string, unknown> | Set<string>;

/** The JSON of each row by its key, in the table's order. */
export type Rows = ReadonlyMap<string, string>;

/** A row without a value is gone. A new one names the row that it stands behind, null if it is the first. */
export type Change = [table: string, key: string, value?: unknown, behind?: string | null];

export const isTable = (value: unknown): value is Table =>
  Array.isArray(value) || value instanceof Map || value instanceof Set;

export function rowsOf(table: Table): Rows {
  const rows = new Map<string, string>();
  const entries: Iterable<[string, unknown]> = Array.isArray(table)
    ? table.map((row, at) => [keyOf(row, at), row])
    : table.entries();
  for (const [key, value] of entries) rows.set(rows.has(key) ? `${key} ${rows.size}` : key, textOf(value));
  return rows;
}

function keyOf(row: unknown, at: number): string {
  const { id, targetId } = (row ?? {}) as { id?: string; targetId?: string };
  return id ?? targetId ?? `${at}`;
}

const known = new WeakMap<object, string>();

/** What nobody can change is written out only once: the list of saved changes grows long. */
function textOf(value: unknown): string {
  const isLasting = typeof value === 'object' && value !== null && Object.isFrozen(value);
  const text = (isLasting && known.get(value)) || (JSON.stringify(value) ?? 'null');
  if (isLasting) known.set(value, text);
  return text;
}

/** Gives a table of the same kind as the other one. */
export function tableOf(values: ReadonlyMap<string, unknown>, kind: Table): Table {
  if (kind instanceof Map) return new Map(values);
  return kind instanceof Set ? new Set(values.keys()) : [...values.values()];
}

export const read = (rows: Rows) =>
  new Map([...rows].map(([key, text]) => [key, JSON.parse(text) as unknown]));

export function isSame(old: Rows, now: Rows): boolean {
  const rows = now.entries();
  return (
    old.size === now.size &&
    [...old].every(([key, text]) => {
      const [nowKey, nowText] = rows.next().value ?? [];
      return nowKey === key && nowText === text;
    })
  );
}

/** Gives the JSON of each change. */
export function changesBetween(table: string, old: Rows, now: Rows): string[] {
  const stayed = [...old.keys()].filter(key => now.has(key));
  const order = [...now.keys()].filter(key => old.has(key));
  const isSorted = stayed.every((key, at) => key === order[at]);
  const gone = isSorted ? [...old.keys()].filter(key => !now.has(key)) : [...old.keys()];
  const changes = gone.map(key => JSON.stringify([table, key]));
  let behind: string | null = null;
  for (const [key, text] of now) {
    const start = `${JSON.stringify([table, key]).slice(0, -1)},${text}`;
    // Rows that have changed places are written as if all were new.
    if (!isSorted || !old.has(key)) changes.push(`${start},${JSON.stringify(behind)}]`);
    else if (old.get(key) !== text) changes.push(`${start}]`);
    behind = key;
  }
  return changes;
}

/** Follows changes from the first one on, and gives the rows of each table that they lead to. */
export function tablesAfter(changes: readonly Change[]): Map<string, Map<string, unknown>> {
  type Grown = { order: string[]; values: Map<string, unknown> };
  const tables = new Map<string, Grown>();
  for (const [name, key, value, behind] of changes) {
    const grown: Grown = tables.get(name) ?? { order: [], values: new Map() };
    const { order, values } = grown;
    tables.set(name, grown);
    const isKnown = values.has(key);
    if (value !== undefined) values.set(key, value);
    else if (values.delete(key)) order.splice(order.lastIndexOf(key), 1);
    if (value === undefined || isKnown) continue;
    // The row that it stood behind is missing if that one's line was damaged.
    const place = behind === null ? 0 : order.lastIndexOf(behind ?? '') + 1 || order.length;
    order.splice(place, 0, key);
  }
  return new Map(
    [...tables].map(([name, { order, values }]) => [name, new Map(order.map(key => [key, values.get(key)]))]),
  );
}
