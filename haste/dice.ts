/** Gives the same numbers for the same seed (mulberry32, which tells neighbouring seeds apart). */
export class Dice {
  private state: number;

  constructor(seed: number) {
    this.state = Math.imul(seed, 2_654_435_761);
  }

  /** From 0 to less than 1. */
  next(): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  between = (from: number, to: number): number => from + this.next() * (to - from);

  chance = (share: number): boolean => this.next() < share;

  oneOf<Choice>(list: readonly Choice[]): Choice {
    return list[Math.floor(this.next() * list.length)] as Choice;
  }
}
