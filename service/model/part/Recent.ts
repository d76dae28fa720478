/** Keeps what was made, so that it isn't made again. When it is too much, what was wanted least recently goes first. */
export class Recent<Name, Thing> {
  private readonly things = new Map<Name, { thing: Thing; size: number }>();
  private readonly sizeOf: (thing: Thing) => number;
  private room: number;

  constructor(room: number, sizeOf: (thing: Thing) => number) {
    this.room = room;
    this.sizeOf = sizeOf;
  }

  of(name: Name, make: () => Thing): Thing {
    const known = this.things.get(name);
    this.things.delete(name);
    const kept = known ?? this.take(make());
    this.things.set(name, kept);
    return kept.thing;
  }

  private take(thing: Thing) {
    const size = this.sizeOf(thing);
    this.room -= size;
    for (const [name, oldest] of this.things) {
      if (this.room >= 0) break;
      this.things.delete(name);
      this.room += oldest.size;
    }
    return { thing, size };
  }
}
