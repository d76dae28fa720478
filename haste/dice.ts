/** Gives the same numbers for the same seed. */
export class Dice {
  private state: number;

  constructor(seed: number) {
    // Neighbouring seeds would begin alike.
    this.state = ((seed * 48_271) % 2_147_483_646) + 1;
    this.next();
  }

  /** From 0 to less than 1. */
  next(): number {
    this.state = (this.state * 48_271) % 2_147_483_647;
    return this.state / 2_147_483_647;
  }

  between = (from: number, to: number): number => from + this.next() * (to - from);

  chance = (share: number): boolean => this.next() < share;

  oneOf<Choice>(list: readonly Choice[]): Choice {
    return list[Math.floor(this.next() * list.length)] as Choice;
  }
}
