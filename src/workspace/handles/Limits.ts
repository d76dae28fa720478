/** What the model has refused. The finger that asked for it doesn't ask again, nor for more. */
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
