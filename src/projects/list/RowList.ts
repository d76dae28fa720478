// The rows of one list: folders in one piece, then pages in order. Whatever is asked for anew (another folder,
// another search text, a refresh) makes the answers still under way worthless.
import { LiveState } from '../../common/LiveState.ts';
import { within } from '../../common/within.ts';
import { OrderHelper } from '../records/OrderHelper.ts';

export type Row = { id: string | number };

export type Page<Item, Folder = never> = {
  rows: Item[];
  /** They stand above all rows. */
  folders?: Folder[];
  /** No further page will be asked for. Most paths can't tell, so an empty page doesn't say so. */
  last?: boolean;
};

export type Load<Item, Folder = never> = (page: number) => Promise<Page<Item, Folder>>;

type Activity = 'none' | 'opening' | 'refreshing' | 'more';

type ListState<Item, Folder> = {
  readonly folders: readonly Folder[];
  readonly rows: readonly Item[];
  readonly activity: Activity;
  /** Counts what went wrong, so that each failure can be told once. */
  readonly failures: number;
  /** There are no rows because they could not be loaded. */
  readonly failed: boolean;
  /** Something has been asked for: no rows means that there are none. */
  readonly asked: boolean;
};

/** A request without any answer counts as failed after this time. */
const patience = 30_000;

export class RowList<Item extends Row, Folder extends Row = never> extends LiveState<
  ListState<Item, Folder>
> {
  private load: Load<Item, Folder>;
  private page = 0;
  private last = false;
  /** Rows have gone since the last page: the service's pages moved up, and one row of the next is in this one. */
  private shifted = false;
  /** Aborted as soon as something else is asked for: nobody waits for the old answers any longer. */
  private current = new AbortController();

  constructor(load: Load<Item, Folder>) {
    super({ folders: [], rows: [], activity: 'none', failures: 0, failed: false, asked: false });
    this.load = load;
  }

  /** Shows something else: what stood there goes at once. */
  open(load: Load<Item, Folder> = this.load): Promise<void> {
    this.load = load;
    this.set({ folders: [], rows: [] });
    return this.begin('opening');
  }

  /** The rows stay until the new ones are there. What was never asked for can't be asked for anew. */
  async refresh(): Promise<void> {
    if (this.state.asked) await this.begin(this.isEmpty ? 'opening' : 'refreshing');
  }

  /** Drops the rows and every answer under way. */
  clear(): void {
    this.startOver();
    this.set({ folders: [], rows: [], activity: 'none', failed: false, asked: false });
  }

  async loadMore(): Promise<void> {
    const { asked, activity, failed } = this.state;
    if (!asked || activity !== 'none' || failed || this.last) return;
    this.set({ activity: 'more' });
    const next = this.shifted ? this.page : this.page + 1;
    this.shifted = false;
    const page = await this.ask(() => this.load(next));
    if (!page) return;
    this.page = next;
    this.last = page.last ?? false;
    const folders = withoutDoubles([...this.state.folders, ...(page.folders ?? [])]);
    this.set({ folders, rows: withoutDoubles([...this.state.rows, ...page.rows]), activity: 'none' });
  }

  async reloadFolders(load: () => Promise<Folder[]>): Promise<void> {
    const folders = await this.ask(load, {});
    if (folders) this.set({ folders });
  }

  change(rows: readonly Item[]): void {
    this.shifted ||= rows.length < this.state.rows.length;
    this.set({ rows });
  }

  remove(row: Item | Folder): void {
    const others = <Kept extends Row>(rows: readonly Kept[]) => rows.filter(other => other !== (row as Row));
    this.set({ folders: others(this.state.folders), rows: others(this.state.rows) });
  }

  /** Orders what is loaded; pages that come later stand below it. */
  sort(field: string, ascending: boolean): void {
    const [folders, rows] = OrderHelper.sortList(this.state.folders, this.state.rows, field, ascending);
    this.set({ folders, rows });
  }

  get isEmpty(): boolean {
    return this.state.rows.length + this.state.folders.length === 0;
  }

  get isAllLoaded(): boolean {
    return this.last;
  }

  private async begin(activity: 'opening' | 'refreshing'): Promise<void> {
    this.startOver();
    this.set({ activity, failed: false, asked: true });
    const page = await this.ask(() => this.load(0));
    if (!page) return;
    this.page = 0;
    this.shifted = false;
    this.last = page.last ?? false;
    this.set({ folders: page.folders ?? [], rows: withoutDoubles(page.rows), activity: 'none' });
  }

  private startOver(): void {
    this.current.abort();
    this.current = new AbortController();
  }

  /** Nothing when the answer failed or came too late. */
  private async ask<Answer>(
    request: () => Promise<Answer>,
    afterFailure: { activity?: Activity } = { activity: 'none' },
  ): Promise<Answer | undefined> {
    const { signal } = this.current;
    const replaced = new Promise<undefined>(resolve => {
      signal.addEventListener('abort', () => resolve(undefined));
    });
    try {
      const answer = await Promise.race([replaced, within(patience, request())]);
      return signal.aborted ? undefined : answer;
    } catch (error) {
      console.warn('list', error);
      const failures = this.state.failures + 1;
      if (!signal.aborted) this.set({ ...afterFailure, failures, failed: this.isEmpty });
    }
  }
}

/** Pages shift when something is added on the service: a row may then come twice. */
function withoutDoubles<Item extends Row>(rows: readonly Item[]): Item[] {
  return [...new Map(rows.map(row => [row.id, row])).values()];
}
