// Which stretches of a line are hidden by triangles that stand before it.
import { boxOf } from '../model/geometry/mesh.ts';
import type { Vec3 } from '../model/geometry/vector.ts';
import type { Placed } from './Body.ts';
import { Cells } from './Cells.ts';
import { alongPath, between, type Path, type Stretch } from './stretches.ts';
import type { Surface } from './surface.ts';

/** A line is hidden by a triangle up to so far outside its sides, in millimetres. */
const border = 0.01;

export class Cover {
  private readonly corners: Float64Array;
  private readonly depths: Float64Array;
  /** The clear body that each triangle belongs to, if any. */
  private readonly clear: readonly (Placed | undefined)[];
  /** How near each triangle comes to the viewer. */
  private readonly nearest: Float64Array;
  private readonly cells: Cells<number>;
  /** The last question for which each triangle was looked at. */
  private readonly asked: Uint32Array;
  private question = 0;

  constructor(surfaces: readonly Surface[]) {
    const corners = together(surfaces.map(({ corners }) => corners));
    this.corners = corners;
    this.depths = together(surfaces.map(({ depths }) => depths));
    this.clear = surfaces.flatMap(({ depths, clear }) =>
      new Array<Placed | undefined>(depths.length).fill(clear),
    );
    const { length } = this.depths;
    this.asked = new Uint32Array(length);
    this.nearest = this.depths.map((_, i) =>
      Math.max(corners[9 * i + 2] as number, corners[9 * i + 5] as number, corners[9 * i + 8] as number),
    );
    const { MinCorner: low, MaxCorner: high } = boxOf(corners);
    const area = ((high[0] ?? 0) - (low[0] ?? 0)) * ((high[1] ?? 0) - (low[1] ?? 0));
    this.cells = new Cells(Math.max(0.5, 2 * Math.sqrt(area / length) || 1));
    // The nearest first: so they stand in each square, too.
    const order = Uint32Array.from(this.depths, (_, i) => i).sort(
      (a, b) => (this.nearest[b] as number) - (this.nearest[a] as number),
    );
    for (const i of order) this.cells.add(corners.subarray(9 * i, 9 * i + 9), i);
  }

  /** The stretches of a path that can be seen, if it belongs to these bodies. */
  seen(path: Path, owners: readonly Placed[]): Stretch[] {
    return alongPath(path, (from, to) => this.seenChord(from, to, owners));
  }

  private seenChord(a: Vec3, b: Vec3, owners: readonly Placed[]): Stretch[] {
    const hidden: Stretch[] = [];
    const farthest = Math.min(a[2], b[2]);
    /** Up to where all is hidden from the beginning, and from where on to the end. */
    let [start, rest] = [0, 1];
    this.question += 1;
    const isHidden = this.cells.find([...a, ...b], triangles => {
      for (const i of triangles) {
        if ((this.nearest[i] as number) < farthest) break;
        if (this.asked[i] === this.question) continue;
        this.asked[i] = this.question;
        const clear = this.clear[i];
        if (clear && !owners.includes(clear)) continue;
        const stretch = this.behind(i, a, b);
        if (!stretch) continue;
        hidden.push(stretch);
        if (stretch[0] <= start + 1e-6) start = Math.max(start, stretch[1]);
        if (stretch[1] >= rest - 1e-6) rest = Math.min(rest, stretch[0]);
        if (start >= rest - 1e-6) return true;
      }
      return false;
    });
    if (isHidden) return [];
    hidden.sort((one, other) => one[0] - other[0]);
    return between(hidden, [0, 1]);
  }

  /** Where the line runs behind one triangle: inside of its three sides, and farther away than it. */
  private behind(i: number, a: Vec3, b: Vec3): Stretch | undefined {
    const { corners } = this;
    const [one, two, three] = [9 * i, 9 * i + 3, 9 * i + 6];
    const area = twiceArea(corners, one, corners[two] as number, corners[two + 1] as number, three);
    /** How much of each end and its depth belong to each corner: all of it in the corner, nothing on the far side. */
    let [depthA, depthB, from, to] = [-a[2], -b[2], 0, 1];
    for (let side = 0; side < 3; side += 1) {
      const [corner, next, last] =
        side === 0 ? [one, two, three] : side === 1 ? [two, three, one] : [three, one, two];
      const shareA = twiceArea(corners, next, a[0], a[1], last) / -area;
      const shareB = twiceArea(corners, next, b[0], b[1], last) / -area;
      const width = (corners[last] as number) - (corners[next] as number);
      const height = (corners[last + 1] as number) - (corners[next + 1] as number);
      const edge = Math.min(0.05, (border * Math.sqrt(width * width + height * height)) / Math.abs(area));
      if (shareA < -edge && shareB < -edge) return undefined;
      if (shareA < -edge) from = Math.max(from, (shareA + edge) / (shareA - shareB));
      else if (shareB < -edge) to = Math.min(to, (shareA + edge) / (shareA - shareB));
      depthA += shareA * (corners[corner + 2] as number);
      depthB += shareB * (corners[corner + 2] as number);
    }
    depthA -= this.depths[i] as number;
    depthB -= this.depths[i] as number;
    if (depthA < 0 && depthB < 0) return undefined;
    if (depthA < 0) from = Math.max(from, depthA / (depthA - depthB));
    else if (depthB < 0) to = Math.min(to, depthA / (depthA - depthB));
    if (to <= from) return undefined;
    // Where two sides meet at a small angle, what is near both of them may be far from their corner.
    for (const axis of [0, 1] as const) {
      const at = (corner: number) => corners[corner + axis] as number;
      const low = Math.min(at(one), at(two), at(three)) - border;
      const high = Math.max(at(one), at(two), at(three)) + border;
      const way = b[axis] - a[axis];
      from = Math.max(from, ((way < 0 ? high : low) - a[axis]) / way);
      to = Math.min(to, ((way < 0 ? low : high) - a[axis]) / way);
    }
    return to > from ? [from, to] : undefined;
  }
}

/** Of the triangle between two of the corners and a point. It is negative the other way round. */
function twiceArea(corners: Float64Array, first: number, x: number, y: number, last: number): number {
  const [fromX, fromY] = [corners[first] as number, corners[first + 1] as number];
  return (
    (x - fromX) * ((corners[last + 1] as number) - fromY) - (y - fromY) * ((corners[last] as number) - fromX)
  );
}

function together(lists: readonly Float64Array[]): Float64Array {
  const all = new Float64Array(lists.reduce((sum, { length }) => sum + length, 0));
  let end = 0;
  for (const list of lists) {
    all.set(list, end);
    end += list.length;
  }
  return all;
}
