// Finds the lines in which the triangles of a surface meet at an angle.
import { Triangle, Vector3 } from 'three';

/** Triangles lie in one plane if the cosine between their normals is at least this. Rounding keeps it below 1. */
const flat = 1 - 1e-6;

/** The points of one line follow each other, three numbers each, and so do the directions of the triangles beside it. */
export interface Bends {
  position: Float32Array;
  leftNormal: Float32Array;
  rightNormal: Float32Array;
}

export function findBends(points: Float32Array, corners: ArrayLike<number>): Bends {
  const normals = normalsOf(points, corners);
  const sides = sidesInBends(corners, samePlaces(points), normals);
  const bends = {
    position: new Float32Array(3 * sides.length),
    leftNormal: new Float32Array(3 * sides.length),
    rightNormal: new Float32Array(3 * sides.length),
  };
  const copy = (from: Float32Array, index: number, to: Float32Array, place: number) => {
    for (let axis = 0; axis < 3; axis++) to[3 * place + axis] = from[3 * index + axis] as number;
  };
  for (let i = 0; i < sides.length; i += 2) {
    const side = sides[i] as number;
    const other = sides[i + 1] as number;
    copy(points, corners[side] as number, bends.position, i);
    copy(points, corners[after(side)] as number, bends.position, i + 1);
    for (let end = i; end < i + 2; end++) {
      copy(normals, Math.floor(side / 3), bends.leftNormal, end);
      copy(normals, Math.floor(other / 3), bends.rightNormal, end);
    }
  }
  return bends;
}

/** The side that follows in the triangle. Each side is named by the corner at which it begins. */
const after = (side: number) => (side % 3 === 2 ? side - 2 : side + 1);

/** Gives two sides for each line, one of either triangle. */
function sidesInBends(corners: ArrayLike<number>, places: Uint32Array, normals: Float32Array): Uint32Array {
  const placeOf = (corner: number) => places[corners[corner] as number] as number;
  const farEnd = (side: number) => Math.max(placeOf(side), placeOf(after(side)));
  // Sides that haven't met their neighbour yet, as a chain for each lower end.
  const first = new Int32Array(places.length).fill(-1);
  const next = new Int32Array(corners.length);
  const found = new Uint32Array(corners.length);
  let count = 0;
  for (let side = 0; side < corners.length; side++) {
    if (normalAt(normals, side, a).lengthSq() === 0) continue;
    const near = Math.min(placeOf(side), placeOf(after(side)));
    const far = farEnd(side);
    let before = -1;
    let other = first[near] as number;
    while (other >= 0 && farEnd(other) !== far) {
      before = other;
      other = next[other] as number;
    }
    if (other < 0) {
      next[side] = first[near] as number;
      first[near] = side;
      continue;
    }
    if (before < 0) first[near] = next[other] as number;
    else next[before] = next[other] as number;
    if (a.dot(normalAt(normals, other, b)) > flat) continue;
    found[count++] = side;
    found[count++] = other;
  }
  return found.slice(0, count);
}

const [a, b, c, normal] = [new Vector3(), new Vector3(), new Vector3(), new Vector3()];

const normalAt = (normals: Float32Array, side: number, target: Vector3) =>
  target.fromArray(normals, side - (side % 3));

/** Gives one normal for each triangle. A triangle with two equal corners has none. */
function normalsOf(points: Float32Array, corners: ArrayLike<number>): Float32Array {
  const normals = new Float32Array(corners.length);
  for (let corner = 0; corner < corners.length; corner += 3) {
    a.fromArray(points, 3 * (corners[corner] as number));
    b.fromArray(points, 3 * (corners[corner + 1] as number));
    c.fromArray(points, 3 * (corners[corner + 2] as number));
    Triangle.getNormal(a, b, c, normal).toArray(normals, corner);
  }
  return normals;
}

/**
 * Gives for each point the first one at the same place. Neighbouring faces don't share points, and neither do the two
 * ends of a cylinder's side.
 */
function samePlaces(points: Float32Array): Uint32Array {
  const count = points.length / 3;
  let reach = 0;
  for (const number of points) if (Number.isFinite(number)) reach = Math.max(reach, Math.abs(number));
  const cells = new Int32Array(points.length);
  for (let i = 0; i < cells.length; i++) cells[i] = Math.round(((points[i] as number) / reach) * 2 ** 20);

  const table = new Int32Array(2 ** Math.ceil(Math.log2(2 * count + 1))).fill(-1);
  const same = new Uint32Array(count);
  for (let point = 0; point < count; point++) {
    const x = cells[3 * point] as number;
    const y = cells[3 * point + 1] as number;
    const z = cells[3 * point + 2] as number;
    const isElsewhere = (other: number) =>
      cells[3 * other] !== x || cells[3 * other + 1] !== y || cells[3 * other + 2] !== z;
    let slot = Math.imul(x, 73_856_093) ^ Math.imul(y, 19_349_663) ^ Math.imul(z, 83_492_791);
    slot &= table.length - 1;
    while ((table[slot] as number) >= 0 && isElsewhere(table[slot] as number))
      slot = (slot + 1) & (table.length - 1);
    if ((table[slot] as number) < 0) table[slot] = point;
    same[point] = table[slot] as number;
  }
  return same;
}
