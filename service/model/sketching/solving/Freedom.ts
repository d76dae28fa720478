// What a set of equations leaves open. A quantity is held when no free number moves it.
import { type Equation, rowsOf } from './solver.ts';

/** A slope that is smaller counts as none: the steps that measure slopes make them inexact by about as much. */
const FAINT = 1e-4;

/** A sum of numbers, each with its share. */
type Sum = Map<number, number>;

function addTo(sum: Sum, other: Sum, share: number): void {
  for (const [number, part] of other) {
    const next = (sum.get(number) ?? 0) + share * part;
    // What is left of differences between slopes that are known only so exactly.
    if (Math.abs(next) < FAINT / 100) sum.delete(number);
    else sum.set(number, next);
  }
}

export class Freedom {
  /** How the numbers that aren't free follow from those that are. */
  private readonly bound = new Map<number, Sum>();
  /** Which numbers follow from a free one. */
  private readonly followers = new Map<number, Set<number>>();
  private readonly numbers: Float64Array;

  constructor(numbers: Float64Array) {
    this.numbers = numbers;
  }

  /** Whether the equation says anything that those before it left open. */
  take(equation: Equation): boolean {
    const known = this.bound.size;
    for (const row of this.rows(equation)) {
      const most = Math.max(0, ...[...row.values()].map(Math.abs));
      if (most > FAINT) this.bind(row, most);
    }
    return this.bound.size > known;
  }

  holds(quantity: Equation): boolean {
    return [...this.rows(quantity)].every(row => [...row.values()].every(share => Math.abs(share) <= FAINT));
  }

  /**
   * From now on one number follows from the others in the row. It is one that few others follow, so that little has
   * to change.
   */
  private bind(row: Sum, most: number): void {
    const [[number, share] = [0, 1]] = [...row]
      .filter(([, share]) => Math.abs(share) * 2 >= most)
      .sort(([a], [b]) => this.followersOf(a).size - this.followersOf(b).size);
    row.delete(number);
    const follows: Sum = new Map();
    addTo(follows, row, -1 / share);
    this.bound.set(number, follows);
    const changed = [number];
    for (const follower of this.followersOf(number)) {
      const sum = this.bound.get(follower);
      const part = sum?.get(number);
      if (!sum || part === undefined) continue;
      sum.delete(number);
      addTo(sum, follows, part);
      changed.push(follower);
    }
    this.followers.delete(number);
    for (const free of follows.keys()) for (const follower of changed) this.followersOf(free).add(follower);
  }

  private followersOf(number: number): Set<number> {
    const known = this.followers.get(number) ?? new Set();
    this.followers.set(number, known);
    return known;
  }

  /** In free numbers only. Each row is worked out when its turn comes: those before it may have bound some of its numbers. */
  private *rows(equation: Equation): Generator<Sum> {
    for (const { reads, slopes } of rowsOf([equation], this.numbers)) {
      const row: Sum = new Map();
      const length = Math.hypot(...slopes) || 1;
      for (const [k, number] of reads.entries())
        addTo(row, this.bound.get(number) ?? new Map([[number, 1]]), (slopes[k] ?? 0) / length);
      yield row;
    }
  }
}
