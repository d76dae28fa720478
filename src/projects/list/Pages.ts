// Where a list gets its rows. Each time the list is opened or refreshed, it reads a new source from the start.

export type Page<Item, Folder = never> = {
  rows: Item[];
  /** Shown above all rows. */
  folders?: Folder[];
  /** Whether this was the last page. Most paths can't tell, and the list then asks again at its end. */
  last?: boolean;
  /** Adds to each row what takes longer to load, for example its picture. */
  later?: Promise<(row: Item) => Item>;
};

export type Source<Item, Folder = never> = {
  more(): Promise<Page<Item, Folder>>;
  /** Called when a row was deleted on the service. */
  lose?(row: Item | Folder): void;
};

/** A list that the service gives out in pages. */
export class Pages<Read> {
  private readonly read: (page: number) => Promise<Read>;
  private readonly size: number;
  private next = 0;
  private lost = 0;

  constructor(size: number, read: (page: number) => Promise<Read>) {
    this.size = size;
    this.read = read;
  }

  /**
   * When rows have been deleted, later ones have moved up into pages that were already read. These pages are read
   * again, or the rows would be missing.
   */
  async more(): Promise<Read> {
    const { lost } = this;
    const page = Math.max(0, this.next - Math.ceil(lost / this.size));
    const read = await this.read(page);
    this.next = page + 1;
    this.lost -= lost;
    return read;
  }

  lose(): void {
    this.lost += 1;
  }
}
