// Writes the states of a document. They share most of what they hold, and what was written before is only named.

/** A list stands for what JSON can't write, or names a value by its place: `[]` is undefined, `["NaN"]` a number. */
type Leaf = string | number | boolean | null | [] | [place: number] | [special: string];
type Part = Record<string, Leaf> | [kind: 'list' | 'map' | 'set', ...Leaf[]];

export class Pack {
  private readonly places = new WeakMap<object, number>();
  private count = 0;
  private parts: Part[] = [];

  /** Gives the text of what is new in the value. It comes again with the next one until it has been `written`. */
  textOf(value: object): string {
    this.leafOf(value);
    return JSON.stringify(this.parts);
  }

  written(): void {
    this.parts = [];
  }

  /**
   * Gives the values whose texts were written, in their order. Each thing that they hold can be `renewed`, with the
   * number of its text, before anything else holds it.
   */
  read(texts: readonly (readonly Part[])[], renewed = (value: object, _text: number) => value): unknown[] {
    const values: unknown[] = [];
    const reading = (leaf: Leaf) => {
      if (!Array.isArray(leaf)) return leaf;
      const [named] = leaf;
      if (typeof named === 'number') return values[named];
      return named === undefined ? undefined : Number(named);
    };
    return texts.map((parts, text) => {
      for (const part of parts) {
        const value = renewed(build(part, reading), text);
        this.places.set(value, values.push(value) - 1);
      }
      this.count = values.length;
      return values.at(-1);
    });
  }

  private leafOf(value: unknown): Leaf {
    if (value === undefined) return [];
    if (typeof value === 'number') return Number.isFinite(value) ? value : [String(value)];
    if (typeof value !== 'object' || value === null) return value as Leaf;
    const place = this.places.get(value) ?? this.add(value);
    return [place];
  }

  private add(value: object): number {
    // Parts come before what they are in.
    const part = this.partOf(value);
    this.parts.push(part);
    this.places.set(value, this.count);
    this.count += 1;
    return this.count - 1;
  }

  private partOf(value: object): Part {
    const leaves = (values: Iterable<unknown>) => Array.from(values, leaf => this.leafOf(leaf));
    if (value instanceof Map) return ['map', ...leaves([...value].flat())];
    if (value instanceof Set) return ['set', ...leaves(value)];
    if (Array.isArray(value)) return ['list', ...leaves(value)];
    return Object.fromEntries(Object.entries(value).map(([key, leaf]) => [key, this.leafOf(leaf)]));
  }
}

function build(part: Part, reading: (leaf: Leaf) => unknown): object {
  if (!Array.isArray(part))
    return Object.fromEntries(Object.entries(part).map(([key, leaf]) => [key, reading(leaf)]));
  const [kind, ...leaves] = part;
  const values = leaves.map(reading);
  if (kind === 'set') return new Set(values);
  if (kind === 'list') return values;
  const pairs = values.flatMap((key, at) => (at % 2 ? [] : [[key, values[at + 1]] as const]));
  return new Map(pairs);
}
