// Keeps the service's records in a file. It finds out by itself what a request has changed.
import type { Data, Keeper } from '../data.ts';
import { NotKept } from '../disk.ts';
import { newestForm } from './forms.ts';
import { Log } from './Log.ts';
import {
  type Change,
  changesBetween,
  isSame,
  isTable,
  type Rows,
  read,
  rowsOf,
  type Table,
  tableOf,
  tablesAfter,
} from './tables.ts';

/** Names the tables: one may have no rows. */
type Head = { form: number; tables: string[] };

const isHead = (line: unknown): line is Head => !Array.isArray(line);

export class DataKeeper implements Keeper {
  losses = 0;
  /** The form of the records. */
  form: number;
  private readonly tables: Record<string, Table>;
  private readonly log: Log;
  /** How long the file was when it was last written anew. */
  private start = 0;
  /** What the file has of each table. */
  private readonly kept = new Map<string, Rows>();

  /** Fills the data with what was kept. */
  constructor(data: Data, path: string) {
    this.tables = data as unknown as Record<string, Table>;
    this.log = new Log(path);
    const { lines } = this.log;
    const head = lines.find(isHead);
    this.form = head?.form ?? newestForm;
    if (this.form > newestForm) throw new Error(`${path} comes from a newer version of the service.`);
    const known = tablesAfter(lines.flatMap(line => (isHead(line) ? [] : (line as Change[]))));
    // A table without rows is empty. In a damaged file its rows may be lost, and samples are better than nobody to sign in.
    const empty = this.log.isDamaged ? [] : (head?.tables ?? []);
    for (const name of empty) if (!known.has(name)) known.set(name, new Map());
    for (const [name, table] of this.all) {
      const values = known.get(name);
      if (values) this.tables[name] = tableOf(values, table);
    }
    for (const [name, table] of this.all) this.kept.set(name, rowsOf(table));
    if (this.log.isDamaged || this.all.some(([name]) => !head?.tables.includes(name))) this.begin();
    this.shorten();
  }

  keep(losses = this.losses): void {
    const changed = this.all.flatMap(([name, table]) => {
      const old: Rows = this.kept.get(name) ?? new Map();
      const rows = rowsOf(table);
      return isSame(old, rows) ? [] : [{ name, table, old, rows }];
    });
    try {
      if (losses !== this.losses) throw new Error('changes were taken back meanwhile');
      const changes = changed.flatMap(({ name, old, rows }) => changesBetween(name, old, rows));
      if (changes.length > 0) this.log.append(`[${changes}]`);
    } catch (error) {
      for (const { name, table, old } of changed) this.tables[name] = tableOf(read(old), table);
      if (changed.length > 0) this.losses += 1;
      throw new NotKept(error);
    }
    for (const { name, rows } of changed) this.kept.set(name, rows);
    this.shorten();
  }

  private get all(): [string, Table][] {
    return Object.entries(this.tables).filter(([, value]) => isTable(value));
  }

  /** What has been changed again since only makes the file longer. */
  private shorten(): void {
    if (this.log.size < 2 * this.start + 4_000_000) return;
    try {
      this.begin();
    } catch (error) {
      // Nothing is lost: the long file has everything, too.
      console.error('shortening the records', error);
    }
  }

  /** Writes the file anew, each record in a line of its own: a damaged line costs just one. */
  begin(): void {
    const head: Head = { form: this.form, tables: [...this.kept.keys()] };
    const rows = [...this.kept].flatMap(([name, rows]) => changesBetween(name, new Map(), rows));
    this.log.restart([JSON.stringify(head), ...rows.map(row => `[${row}]`)]);
    this.start = this.log.size;
  }
}
