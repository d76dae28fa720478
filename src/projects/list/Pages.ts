// Where the rows of a list come from: each opening or refresh of a list reads a new source.

export type Page<Item, Folder = never> = {
  rows: Item[];
  /** They stand above all rows. */
  folders?: Folder[];
  /** No further page will be asked for. Most paths can't tell, so an empty page doesn't say so. */
  last?: boolean;
  /** Gives each row what takes longer to come, its picture for example. */
  later?: Promise<(row: Item) => Item>;
};

export type Source<Item, Folder = never> = {
  more(): Promise<Page<Item, Folder>>;
  /** This row has gone, also on the service. */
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

  /** Rows that have gone let the later ones move up into pages that were read before: these are read again. */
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
