/** Gives the same id to the same piece whenever the part is built anew. */
export type IdOf = (key: string) => number;

/** The same piece keeps its id for as long as the document lives. */
export class Ids {
  /** Each at the place before its id. */
  readonly names: string[] = [];
  private readonly known = new Map<string, number>();

  readonly of: IdOf = name => {
    const id = this.known.get(name) ?? this.names.push(name);
    this.known.set(name, id);
    return id;
  };

  next(): number {
    return this.of(`#${this.names.length}`);
  }
}
