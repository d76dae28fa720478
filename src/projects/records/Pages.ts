// Where a list gets its rows. Each time the list is opened or refreshed, it reads a new source from the start.

export type Page<Item, Folder = never> = {
  rows: Item[];
  /** Shown above all rows. */
  folders?: Folder[];
  /** Whether this was the last page. Most paths can't tell, and the list then asks again at its end. */
  last?: boolean;
  /** How many rows the service has up to the end of a later page. A list with fewer lacks one that has moved up since. */
  reach?: number;
  /**
   * Adds to each row what takes longer to load, for example its picture. If the answer gets lost, it is asked for again as
   * long as the rows are shown.
   */
  later?: (isShown: () => boolean) => Promise<(row: Item) => Item>;
  /** Gives a row that was loaded anew what it had of this before. */
  keep?: (row: Item, former: Item) => Item;
};

export type Source<Item, Folder = never> = {
  /** The next page. The first one may have about `count` rows, for a list that is read anew. */
  more(count?: number): Promise<Page<Item, Folder>>;
  /** Few enough rows that a user who sorts them can have all of them. */
  readonly isShort?: boolean;
  /** Called when a row was deleted on the service. */
  lose?(row: Item | Folder): void;
};

/** A list that the service gives out in pages. */
export class Pages<Read extends { rows: readonly unknown[] }> {
  private readonly read: (page: number, size: number) => Promise<Read>;
  readonly isShort: boolean;
  private readonly size: number;
  private next = 0;
  private lost = 0;

  constructor(size: number, read: (page: number, size: number) => Promise<Read>, isShort = false) {
    this.isShort = isShort;
    this.size = size;
    this.read = read;
  }

  /**
   * When rows have been deleted, later ones have moved up into pages that were already read. These pages are read
   * again, or the rows would be missing.
   */
  async more(count = 0): Promise<Read & { reach: number }> {
    const { lost, size } = this;
    const page = Math.max(0, this.next - Math.ceil(lost / size));
    const read = await this.read(page, page === 0 ? Math.max(1, Math.ceil(count / size)) * size : size);
    // The service may give fewer rows at once than it was asked for. A page that it gave in part is read again.
    this.next = page + Math.max(1, Math.floor(read.rows.length / size));
    this.lost -= lost;
    const { length } = read.rows;
    return { ...read, reach: page && length && page * size + length };
  }

  lose(): void {
    this.lost += 1;
  }
}
