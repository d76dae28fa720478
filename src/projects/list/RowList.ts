// The rows of one list: all folders, then the projects page by page. When the user opens another folder, searches for
// another text or refreshes, the answers to earlier requests are dropped.
import { isGone } from '../../common/httpClient.ts';
import { LoadedState, whyNotLoaded } from '../../common/LoadedState.ts';
import type { Sought } from '../../common/useWindow.ts';
import { copyWith } from '../records/copyWith.ts';
import { type Order, OrderHelper } from '../records/OrderHelper.ts';
import type { Page, Source } from '../records/Pages.ts';

export type Row = {
  id: string | number;
  /** A folder and a project may have the same id. */
  type?: unknown;
};

type ListState<Item, Folder> = {
  readonly folders: readonly Folder[];
  readonly rows: readonly Item[];
  readonly activity: 'none' | 'opening' | 'refreshing' | 'more';
  /** What could not be loaded: the whole list ("all"), the next page ("more") or the newest state ("refresh"). */
  readonly failed?: 'all' | 'more' | 'refresh';
  /** Why there are no rows, or none of the newest state. The view tells the user, if he looks at the list. */
  readonly reason: string;
  /** Whether the list has been asked for at all. Only then does an empty list mean that there are no rows. */
  readonly asked: boolean;
  /** The order that the user has chosen; without one the rows stand as the service sends them. */
  readonly order?: Order | undefined;
  /** Counted from the first folder. */
  readonly sought?: Sought;
};

/**
 * "quietly" is for a user who reads already that something is amiss: he reads the same until the answer is there.
 * "fromTop" is for one who looks at the first rows: they are there after one page.
 */
type Manner = 'quietly' | 'fromTop';

/** More rows than a short list has. */
const everything = 10_000;

export class RowList<Item extends Row, Folder extends Row = never> extends LoadedState<
  ListState<Item, Folder>
> {
  private from: () => Source<Item, Folder>;
  /** The source of the rows that are shown and of the next ones. */
  private source: Source<Item, Folder>;
  private last = false;
  /** Counts what was changed here. An answer that was asked for before doesn't know of it. */
  private changes = 0;
  /** The rows from before something was created. The list scrolls to what has come in. */
  private known: ReadonlySet<string> | undefined;
  /** When pages were last asked for, by `performance.now()`. */
  private lastAsked = 0;
  /** Aborted by each new request, so that nobody waits for the answer to an older one. */
  private current = new AbortController();

  constructor(from: () => Source<Item, Folder>, order?: Order) {
    super({ folders: [], rows: [], activity: 'none', reason: '', asked: false, order });
    this.from = from;
    this.source = from();
  }

  /** Shows another level or another search. The old rows disappear at once. */
  open(from: () => Source<Item, Folder> = this.from): Promise<void> {
    this.from = from;
    this.known = undefined;
    this.set({ folders: [], rows: [], sought: undefined });
    return this.begin('opening');
  }

  /**
   * Loads the list again and keeps the old rows until as many new ones are there, so that the user keeps his place. Does
   * nothing before the first `open`.
   */
  async refresh(manner?: Manner): Promise<void> {
    if (this.state.asked) await this.begin(this.isEmpty ? 'opening' : 'refreshing', manner);
  }

  /** Loads the list again after something was created, and scrolls to it. */
  showNew(): Promise<void> {
    this.known = new Set(this.keys);
    return this.refresh();
  }

  /** Drops the rows and every answer under way. */
  clear(): void {
    this.startOver();
    this.set({ folders: [], rows: [], activity: 'none', failed: undefined, asked: false });
  }

  async loadMore(): Promise<void> {
    const { asked, activity, failed, ...shown } = this.state;
    if (!asked || activity !== 'none' || failed === 'all' || this.last) return;
    this.set({ activity: 'more', failed: undefined });
    const pages = await this.ask(this.readOn(), () => this.set({ activity: 'none', failed: 'more' }));
    if (!pages) return;
    const { folders, rows } = this.state;
    // Pages that are read again may still have what was renamed or deleted here meanwhile.
    const read = pages.flatMap(page => page.rows);
    const added = without([...shown.rows, ...rows], read);
    const readFolders = pages.flatMap(page => page.folders ?? []);
    const addedFolders = without([...shown.folders, ...folders], readFolders);
    const all = [
      [...folders, ...addedFolders],
      [...rows, ...added],
    ] as const;
    this.take(pages, ...(this.isWhole ? this.ordered(...all) : all));
    if (!this.isWhole) return;
    this.last ||= added.length === 0;
    await this.loadMore();
  }

  /**
   * The next page. If a row has moved up since into one that was read before, those come once more: it then stands at the end,
   * where it moves no other.
   */
  private async readOn(): Promise<Page<Item, Folder>[]> {
    const { rows } = this.state;
    const page = await this.source.more();
    const count = rows.length + without(rows, page.rows).length;
    if (count >= (page.reach ?? 0)) return [page];
    const before = await this.from()
      .more(count + 1)
      .catch(error => console.warn('a row that has moved up', error));
    return before ? [page, before] : [page];
  }

  /** The folder that was `deleted` leaves at once, because the new list may be long in coming or get lost. */
  async reloadFolders(load: () => Promise<Folder[]>, deleted?: Row): Promise<void> {
    if (deleted) {
      this.changes += 1;
      this.set({ folders: this.state.folders.filter(({ id }) => id !== deleted.id) });
    }
    // The user reads of each failure, also of the second one in a row.
    if (this.state.failed === 'refresh') this.set({ failed: undefined });
    const found = await this.ask(load(), error => this.fail(error));
    if (!found) return;
    this.changes += 1;
    const [folders] = this.ordered(found, []);
    this.set({ folders });
  }

  /**
   * Takes over rows that dialogs or imports have changed, and scrolls to one that has come in. `since` is for a row that
   * was deleted: when the service was asked to.
   */
  change(rows: readonly Item[], since?: number): void {
    this.changes += 1;
    for (const row of this.state.rows) if (!rows.some(({ id }) => id === row.id)) this.source.lose?.(row);
    const known = new Set(this.keys);
    this.set({ rows });
    this.seekNew(known);
    this.fillGap(since);
  }

  /** A folder and a project may have the same id, but their names stand in other fields. */
  rename({ id, type }: Row, field: string, name: string): void {
    this.changes += 1;
    const renamed = <Any extends Row>(row: Any) =>
      row.id === id && row.type === type && field in row
        ? copyWith(row, field as keyof Any, name as Any[keyof Any])
        : row;
    this.set({ folders: this.state.folders.map(renamed), rows: this.state.rows.map(renamed) });
  }

  /** The row may have got its picture, or have been loaded again, since the user chose it. */
  remove({ id, type }: Row, since?: number): void {
    this.changes += 1;
    const isRow = (other: Row) => other.id === id && other.type === type;
    const { folders, rows } = this.state;
    const row = folders.find(isRow) ?? rows.find(isRow);
    if (!row) return;
    this.source.lose?.(row);
    this.set({
      folders: folders.filter(other => other !== row),
      rows: rows.filter(other => other !== row),
    });
    this.fillGap(since);
  }

  /**
   * Sorts the rows that are loaded, and from now on those of each level. In a short list the others belong between them,
   * so all are loaded. A long one gets later pages below, in the service's order.
   */
  sort(field: string, ascending: boolean): void {
    const [folders, rows] = OrderHelper.sortList(this.state.folders, this.state.rows, field, ascending);
    this.set({ order: { field, ascending }, folders, rows, sought: { place: 0 } });
    if (this.isWhole && !this.last) this.refresh();
  }

  /** Tells the rows apart, in the order in which they are shown. A folder and a project may have the same id. */
  get keys(): string[] {
    const { folders, rows } = this.state;
    return [...folders.map(({ id }) => `folder ${id}`), ...rows.map(({ id }) => String(id))];
  }

  get isEmpty(): boolean {
    return this.state.rows.length + this.state.folders.length === 0;
  }

  get isAllLoaded(): boolean {
    return this.last;
  }

  /** Whether the list loads all rows by itself. */
  private get isWhole(): boolean {
    return this.source.isShort === true && this.state.order !== undefined;
  }

  /** A page that was read while the service deleted a row above it began one row too late. */
  private fillGap(since?: number): void {
    if (since !== undefined && this.lastAsked > since) this.refresh();
  }

  private seekNew(known: ReadonlySet<string>): void {
    const place = this.keys.findIndex(key => !known.has(key));
    if (place >= 0) this.set({ sought: { place } });
  }

  private async begin(activity: 'opening' | 'refreshing', manner?: Manner): Promise<void> {
    this.startOver();
    const isQuiet = manner === 'quietly';
    this.set({ asked: true, ...(isQuiet ? { activity: 'refreshing' } : { activity, failed: undefined }) });
    const source = this.from();
    const { changes } = this;
    const shown = manner === 'fromTop' ? { folders: [], rows: [] } : this.state;
    const pages = await this.ask(this.read(source, shown.folders.length, shown.rows.length), error => {
      this.set({ activity: 'none' });
      this.fail(error, manner);
    });
    if (!pages) return;
    if (changes !== this.changes) return this.begin(activity, manner);
    this.source = source;
    this.settle();
    this.set({ failed: undefined });
    const folders = pages.flatMap(page => page.folders ?? []);
    const rows = pages.flatMap(page => page.rows);
    this.take(pages, ...this.ordered(folders, rows));
    if (this.known) this.seekNew(this.known);
    this.known = undefined;
    if (this.isWhole) this.loadMore();
  }

  /** Goes on until there are so many folders and rows, or no more. */
  private async read(
    source: Source<Item, Folder>,
    folderCount: number,
    rowCount: number,
  ): Promise<Page<Item, Folder>[]> {
    const { signal } = this.current;
    const pages = [await source.more(this.isWhole ? everything : rowCount)];
    const isEnough = () => {
      const rows = pages.flatMap(page => page.rows);
      const folders = pages.flatMap(page => page.folders ?? []);
      // The first row comes after the last folder.
      return rows.length >= rowCount && (rows.length > 0 || folders.length >= folderCount);
    };
    const isEnd = ({ folders = [], rows, last }: Page<Item, Folder>) =>
      last || folders.length + rows.length === 0;
    while (!isEnough() && !pages.some(isEnd) && !signal.aborted) pages.push(await source.more());
    return pages;
  }

  private fail(error: unknown, manner?: Manner): void {
    // Somebody has deleted the folder with all that was in it, or shares it no longer.
    if (isGone(error)) this.set({ folders: [], rows: [] });
    const { isEmpty, state } = this;
    const told = state.failed ? state.reason : '';
    const isToldAlready = manner === 'quietly' && !isEmpty;
    this.set({ failed: isEmpty ? 'all' : 'refresh', reason: isToldAlready ? told : whyNotLoaded(error) });
    const { signal } = this.current;
    this.loadLater(error, () => signal.aborted || this.refresh('quietly'));
  }

  private startOver(): void {
    this.current.abort();
    this.current = new AbortController();
  }

  /** Resolves to nothing when the request has failed or a newer one has begun. */
  private async ask<Answer>(
    request: Promise<Answer>,
    fail: (error: unknown) => void,
  ): Promise<Answer | undefined> {
    this.lastAsked = performance.now();
    const { signal } = this.current;
    const replaced = new Promise<undefined>(resolve => {
      signal.addEventListener('abort', () => resolve(undefined));
    });
    try {
      const answer = await Promise.race([replaced, request]);
      return signal.aborted ? undefined : answer;
    } catch (error) {
      console.warn('list', error);
      if (!signal.aborted) fail(error);
    }
  }

  private take(
    pages: readonly Page<Item, Folder>[],
    folders: readonly Folder[],
    rows: readonly Item[],
  ): void {
    const { signal } = this.current;
    this.last = pages.some(({ last }) => last);
    const shown = new Map(this.state.rows.map(row => [row.id, row]));
    // The first pages may have only folders.
    const { keep } = pages.find(page => page.keep) ?? {};
    const asKnown = (row: Item) => {
      const former = shown.get(row.id);
      return keep && former && former !== row ? keep(row, former) : row;
    };
    this.set({ folders: withoutDoubles(folders), rows: withoutDoubles(rows).map(asKnown), activity: 'none' });
    const isShown = () => !signal.aborted;
    for (const { later } of pages)
      later?.(isShown).then(complete => {
        if (isShown()) this.set({ rows: this.state.rows.map(complete) });
      });
  }

  private ordered(folders: readonly Folder[], rows: readonly Item[]): [readonly Folder[], readonly Item[]] {
    const { order } = this.state;
    return order ? OrderHelper.sortList(folders, rows, order.field, order.ascending) : [folders, rows];
  }
}

function without<Item extends Row>(known: readonly Item[], items: readonly Item[]): Item[] {
  const ids = new Set(known.map(({ id }) => id));
  return items.filter(({ id }) => !ids.has(id));
}

/** When something is added on the service, the pages shift and a row may come twice. */
function withoutDoubles<Item extends Row>(rows: readonly Item[]): Item[] {
  return [...new Map(rows.map(row => [row.id, row])).values()];
}
