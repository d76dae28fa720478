// The points that move with a face, known by where they are: edges and neighbours have them too.
import { type Frame, place, pointAt, print, type Vec3 } from './vector.ts';

export class MovingPoints {
  readonly frame: Frame;
  private readonly known = new Set<string>();
  private readonly low = [Infinity, Infinity, Infinity];
  private readonly high = [-Infinity, -Infinity, -Infinity];

  /** Some go elsewhere than the frame says. */
  private readonly others: ReadonlyMap<string, Vec3>;

  constructor(frame: Frame, others: ReadonlyMap<string, Vec3> = new Map()) {
    this.frame = frame;
    this.others = others;
  }

  /** Whether all that moves keeps its shape. */
  get isRigid(): boolean {
    return this.others.size === 0;
  }

  add(V: ArrayLike<number>): void {
    for (let at = 0; at < V.length; at += 1) {
      const [axis, value] = [at % 3, V[at] ?? 0];
      this.low[axis] = Math.min(this.low[axis] ?? value, value - 1e-4);
      this.high[axis] = Math.max(this.high[axis] ?? value, value + 1e-4);
      if (axis === 2) this.known.add(print(pointAt(V, (at - 2) / 3)));
    }
  }

  /** Where the points are afterwards, and how many of them have moved. */
  move(V: ArrayLike<number>): { V: number[]; count: number } {
    const moved = Array.from(V);
    let count = 0;
    for (let at = 0; at < V.length; at += 3) {
      // Most points are far away, which is told faster than their text.
      if (!this.isNear(V, at)) continue;
      const point = pointAt(V, at / 3);
      const key = print(point);
      if (!this.known.has(key)) continue;
      count += 1;
      [moved[at], moved[at + 1], moved[at + 2]] = this.others.get(key) ?? place(this.frame, point);
    }
    return { V: moved, count };
  }

  private isNear(V: ArrayLike<number>, at: number): boolean {
    const isWithin = (axis: 0 | 1 | 2) => {
      const value = V[at + axis] ?? 0;
      return value >= (this.low[axis] ?? value) && value <= (this.high[axis] ?? value);
    };
    return isWithin(0) && isWithin(1) && isWithin(2);
  }
}
