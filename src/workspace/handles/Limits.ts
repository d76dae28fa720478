/**
 * Remembers which values the model has refused, so that a finger that goes on in that direction doesn't ask for them
 * again.
 */
export class Limits {
  private above = Number.POSITIVE_INFINITY;
  private below = Number.NEGATIVE_INFINITY;

  /** `good` is a value that the model has taken. */
  refuse(value: number, good: number): void {
    if (value > good) this.above = value;
    else this.below = value;
  }

  allow(value: number): boolean {
    return this.below < value && value < this.above;
  }
}
