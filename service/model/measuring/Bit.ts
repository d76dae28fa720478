// Figures are measured bit by bit: points, pieces of curves and triangles of surfaces.
// Each is flat as it is drawn, but knows how it bends. Its halves follow the true shape four times as closely.
import { Vector3 } from 'three';

/** A point, and the direction in which a surface looks there. */
export type Corner = { readonly at: Vector3; readonly normal?: Vector3 | undefined };
/** The directions in which a curve leaves one corner and reaches the next. */
export type Bow = readonly [Vector3, Vector3];

export class Bit {
  readonly corners: readonly Corner[];
  /** A side for each corner, to the next one. Those on an edge of the body bend like it, the others with the surface. */
  private readonly bows: readonly (Bow | undefined)[];
  private bent?: { readonly off: number; readonly side: number };

  constructor(corners: readonly Corner[], bows: readonly (Bow | undefined)[] = []) {
    this.corners = corners;
    this.bows = bows;
  }

  /** How far the true shape may lie off the flat one. */
  get off(): number {
    // The middle of a triangle lies farther off than its sides.
    return this.corners.length > 2 ? this.most.off * 1.5 : this.most.off;
  }

  /** The side that bends most. The smallest bits are never asked. */
  private get most() {
    if (this.bent) return this.bent;
    let [off, most] = [0, 0];
    if (this.corners.length > 1)
      for (const side of this.corners.keys()) {
        const bend = this.bendOf(side).length();
        if (bend > off) [off, most] = [bend, side];
      }
    this.bent = { off, side: most };
    return this.bent;
  }

  halves(): Bit[] {
    const { corners, bows } = this;
    const { side } = this.most;
    const [from, to] = this.sideOf(side);
    const across = corners[(side + 2) % 3];
    const middle = this.middleOf(side);
    const [first, second] = this.halvesOf(side);
    if (!across) return [new Bit([from, middle], [first]), new Bit([middle, to], [second])];
    const [next, last] = [bows[(side + 1) % 3], bows[(side + 2) % 3]];
    return [
      new Bit([from, middle, across], [first, undefined, last]),
      new Bit([middle, to, across], [second, next, undefined]),
    ];
  }

  /** Divides all sides of a triangle, so that no gap opens to its neighbours if they are divided, too. */
  quarters(): Bit[] {
    const middles = this.corners.map((_, side) => this.middleOf(side));
    const ends = this.corners.map((corner, side) => {
      const last = (side + 2) % 3;
      const bows = [this.halvesOf(side)[0], undefined, this.halvesOf(last)[1]];
      return new Bit([corner, middles[side] ?? corner, middles[last] ?? corner], bows);
    });
    return [...ends, new Bit(middles)];
  }

  /** The sides of a triangle, each as a piece of a curve. */
  sides(): Bit[] {
    return this.corners.map((_, side) => new Bit(this.sideOf(side), [this.bows[side]]));
  }

  private sideOf(side: number): readonly [Corner, Corner] {
    const { corners } = this;
    return [corners[side], corners[(side + 1) % corners.length]] as [Corner, Corner];
  }

  private middleOf(side: number): Corner {
    const [from, to] = this.sideOf(side);
    const at = from.at.clone().add(to.at).multiplyScalar(0.5).add(this.bendOf(side));
    if (!from.normal || !to.normal) return { at };
    return { at, normal: normalBetween(from.normal, to.normal, to.at.clone().sub(from.at)) };
  }

  /** The bows of both halves of a side. */
  private halvesOf(side: number): readonly [Bow?, Bow?] {
    const bow = this.bows[side];
    if (!bow) return [];
    const [start, end] = bow;
    const [from, to] = this.sideOf(side);
    const along = new Vector3().subVectors(to.at, from.at).normalize().multiplyScalar(6);
    const middle = along.sub(start).sub(end).normalize();
    return [
      [start, middle],
      [middle, end],
    ];
  }

  /** The way from the middle of a straight side to that of the true one. It is exact for circles, and so for cylinders. */
  private bendOf(side: number): Vector3 {
    const { corners, bows } = this;
    const [from, to, bow] = [corners[side], corners[(side + 1) % corners.length], bows[side]];
    const bend = new Vector3();
    if (!from || !to || (corners.length === 2 && side === 1)) return bend;
    if (bow) {
      const [start, end] = bow;
      const turn = Math.sqrt(Math.max(0, 1 + start.dot(end)) / 2);
      return bend.subVectors(start, end).multiplyScalar(from.at.distanceTo(to.at) / (4 * (1 + turn)));
    }
    if (!from.normal || !to.normal) return bend;
    const turn = Math.sqrt(Math.max(0, 1 + from.normal.dot(to.normal)) / 2);
    if (turn > 1 - 1e-14 || turn < 0.5) return bend;
    const way = new Vector3().subVectors(to.at, from.at);
    return bend
      .addScaledVector(to.normal, way.dot(to.normal))
      .addScaledVector(from.normal, -way.dot(from.normal))
      .multiplyScalar(1 / (4 * turn * (1 + turn)));
  }
}

/** Where a surface bends more on one side than on the other, its direction in the middle isn't the mean of those at the ends. */
function normalBetween(start: Vector3, end: Vector3, way: Vector3): Vector3 {
  const normal = start.clone().add(end);
  return normal.addScaledVector(way, (-1.5 * way.dot(normal)) / (way.lengthSq() || 1)).normalize();
}
