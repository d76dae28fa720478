// What stands where on the sheet, in squares: whoever looks for what lies near a line needn't look at all there is.

export class Cells<Thing> {
  private readonly size: number;
  private readonly things = new Map<number, Thing[]>();

  /** The length of a square's side, in millimetres. */
  constructor(size: number) {
    this.size = size;
  }

  /** The corners of a line or a triangle, three numbers each. */
  add(corners: ArrayLike<number>, thing: Thing): void {
    this.visit(corners, cell => {
      const known = this.things.get(cell);
      if (known) known.push(thing);
      else this.things.set(cell, [thing]);
      return false;
    });
  }

  /** Tells what is in each square that the line touches, in the order in which it was added, until that is enough. */
  find(line: ArrayLike<number>, tell: (things: readonly Thing[]) => boolean): boolean {
    return this.visit(line, cell => {
      const things = this.things.get(cell);
      return things !== undefined && tell(things);
    });
  }

  /** Goes through the touched squares row by row. */
  private visit(corners: ArrayLike<number>, tell: (cell: number) => boolean): boolean {
    const at = (i: number) => (corners[i] as number) / this.size;
    let [bottom, top] = [Infinity, -Infinity];
    for (let i = 1; i < corners.length; i += 3) {
      bottom = Math.min(bottom, at(i));
      top = Math.max(top, at(i));
    }
    for (let row = Math.floor(bottom); row <= top; row += 1) {
      let [left, right] = [Infinity, -Infinity];
      for (let i = 0; i < corners.length; i += 3) {
        const next = (i + 3) % corners.length;
        const [x, y, nextX, nextY] = [at(i), at(i + 1), at(next), at(next + 1)];
        if (Math.max(y, nextY) < row || Math.min(y, nextY) > row + 1) continue;
        const slope = nextY === y ? 0 : (nextX - x) / (nextY - y);
        const inRow = (height: number) => x + (Math.min(Math.max(height, row), row + 1) - y) * slope;
        const [one, other] = slope ? [inRow(y), inRow(nextY)] : [x, nextX];
        left = Math.min(left, one, other);
        right = Math.max(right, one, other);
      }
      for (let column = Math.floor(left); column <= right; column += 1)
        if (tell(row * 65_536 + column)) return true;
    }
    return false;
  }
}
