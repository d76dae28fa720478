// Which stretches of a line are hidden by triangles that stand before it. Everything is measured on the sheet, and in the
// same measure towards the viewer.
import { boxOf } from '../model/mesh.ts';
import type { Vec3 } from '../model/vector.ts';
import { Cells } from './Cells.ts';
import { between, type Stretch } from './stretches.ts';

/** Triangles with nine numbers each, and how far the surface that each stands for may lie from it. */
export type Surface = { readonly corners: Float64Array; readonly errors: Float64Array };

/** In millimetres. */
const border = 0.01;

export class Cover {
  private readonly corners: Float64Array;
  /** How far something lies behind each triangle at least. What is nearer lies on it. */
  private readonly depths: Float64Array;
  /** How near each triangle comes to the viewer. */
  private readonly nearest: Float64Array;
  private readonly cells: Cells<number>;
  /** The last question for which each triangle was looked at. */
  private readonly asked: Uint32Array;
  private question = 0;

  constructor(surfaces: readonly Surface[]) {
    const corners = together(surfaces.map(({ corners }) => corners));
    const errors = together(surfaces.map(({ errors }) => errors));
    const count = errors.length;
    this.corners = corners;
    this.asked = new Uint32Array(count);
    this.depths = errors.map((error, i) => error / steepness(corners, 9 * i));
    this.nearest = errors.map((_, i) =>
      Math.max(corners[9 * i + 2] ?? 0, corners[9 * i + 5] ?? 0, corners[9 * i + 8] ?? 0),
    );
    const { MinCorner: low, MaxCorner: high } = boxOf(corners);
    const area = ((high[0] ?? 0) - (low[0] ?? 0)) * ((high[1] ?? 0) - (low[1] ?? 0));
    this.cells = new Cells(Math.max(0.5, 2 * Math.sqrt(area / count) || 1));
    // The nearest first: so they stand in each square, too.
    const order = Uint32Array.from(errors, (_, i) => i).sort(
      (a, b) => (this.nearest[b] ?? 0) - (this.nearest[a] ?? 0),
    );
    for (const i of order) this.cells.add(corners.subarray(9 * i, 9 * i + 9), i);
  }

  /** The stretches of a straight line that can be seen. */
  seen(a: Vec3, b: Vec3): Stretch[] {
    const hidden: Stretch[] = [];
    const farthest = Math.min(a[2], b[2]);
    /** Up to where all is hidden from the beginning, and from where on to the end. */
    let [start, rest] = [0, 1];
    this.question += 1;
    const isHidden = this.cells.find([...a, ...b], triangles => {
      for (const i of triangles) {
        if ((this.nearest[i] ?? 0) < farthest) break;
        if (this.asked[i] === this.question) continue;
        this.asked[i] = this.question;
        const stretch = this.behind(i, a, b);
        if (!stretch) continue;
        hidden.push(stretch);
        if (stretch[0] <= start + 1e-6) start = Math.max(start, stretch[1]);
        if (stretch[1] >= rest - 1e-6) rest = Math.min(rest, stretch[0]);
        if (start >= rest - 1e-6) return true;
      }
      return false;
    });
    return isHidden
      ? []
      : between(
          hidden.sort((one, other) => one[0] - other[0]),
          [0, 1],
        );
  }

  /** Where the line runs behind one triangle: inside of its three sides, and farther away than it. */
  private behind(i: number, [ax, ay, az]: Vec3, [bx, by, bz]: Vec3): Stretch | undefined {
    const [x1, y1, z1, x2, y2, z2, x3, y3, z3] = this.corners.subarray(9 * i, 9 * i + 9) as unknown as Nine;
    const area = (x2 - x1) * (y3 - y1) - (y2 - y1) * (x3 - x1);
    if (area === 0) return undefined;
    /** What lies on a side lies behind the triangle, too. The share of a corner is 0 there. */
    const beside = (x: number, y: number) => Math.min(0.05, (border * Math.hypot(x, y)) / Math.abs(area));
    /** How near each end lies to the first two corners, and with them to the third. */
    const a1 = ((x3 - x2) * (ay - y2) - (y3 - y2) * (ax - x2)) / area;
    const b1 = ((x3 - x2) * (by - y2) - (y3 - y2) * (bx - x2)) / area;
    const side1 = beside(x3 - x2, y3 - y2);
    if (a1 < -side1 && b1 < -side1) return undefined;
    const a2 = ((x1 - x3) * (ay - y3) - (y1 - y3) * (ax - x3)) / area;
    const b2 = ((x1 - x3) * (by - y3) - (y1 - y3) * (bx - x3)) / area;
    const side2 = beside(x1 - x3, y1 - y3);
    if (a2 < -side2 && b2 < -side2) return undefined;
    const [a3, b3, side3] = [1 - a1 - a2, 1 - b1 - b2, beside(x2 - x1, y2 - y1)];
    const depth = this.depths[i] ?? 0;
    const limits = [
      [a1 + side1, b1 + side1],
      [a2 + side2, b2 + side2],
      [a3 + side3, b3 + side3],
      [a1 * z1 + a2 * z2 + a3 * z3 - az - depth, b1 * z1 + b2 * z2 + b3 * z3 - bz - depth],
    ] as const;
    let [from, to] = [0, 1];
    for (const [atA, atB] of limits) {
      if (atA < 0 && atB < 0) return undefined;
      if (atA < 0) from = Math.max(from, atA / (atA - atB));
      else if (atB < 0) to = Math.min(to, atA / (atA - atB));
    }
    return to > from ? [from, to] : undefined;
  }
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

type Nine = readonly [number, number, number, number, number, number, number, number, number];

/** 1 for a triangle that faces the viewer, 0 for one that he sees from the side. */
function steepness(corners: Float64Array, at: number): number {
  const way = (corner: number, axis: number) =>
    (corners[at + corner + axis] as number) - (corners[at + axis] as number);
  const [ax, ay, az, bx, by, bz] = [way(3, 0), way(3, 1), way(3, 2), way(6, 0), way(6, 1), way(6, 2)];
  const [x, y, z] = [ay * bz - az * by, az * bx - ax * bz, ax * by - ay * bx];
  return Math.abs(z) / Math.hypot(x, y, z) || 0;
}
