// The shortest and the longest way between two figures. It is sought among their flat bits first, and then where the best
// ones lie more and more closely along the true shapes.
import { Box3, Line3, Plane, Triangle, Vector3 } from 'three';
import { remembered } from '../geometry/remembered.ts';
import type { Vec3 } from '../geometry/vector.ts';
import type { Bit } from './Bit.ts';

type Pair = {
  readonly bits: readonly [Bit, Bit];
  readonly way: readonly [Vector3, Vector3];
  /** The least is sought. Lengths count below 0 where that is the longest way. */
  readonly length: number;
  /** How far the true way may be from this length. */
  readonly off: number;
};
type Search = {
  readonly between: (a: Bit, b: Bit) => Pair;
  /** No way between two boxes has less. */
  readonly apart: (a: Box3, b: Box3) => number;
  /** No way at all has less. */
  readonly floor: number;
};
type Group = { readonly box: Box3; readonly bits: readonly Bit[]; parts?: readonly Group[] };

/** So many pairs are followed at once. Several are needed where a hollow lies beside a bulge. */
const most = 100;
/** In millimetres. Half of the rounds are enough for that with most surfaces. */
const exactly = 1e-7;
const rounds = 80;

type Way = readonly [Vec3, Vec3];

export const shortestWay = (one: readonly Bit[], other: readonly Bit[], floor = 0): Way =>
  bestWay(one, other, { between: shortest, apart, floor });

export const longestWay = (one: readonly Bit[], other: readonly Bit[]): Way =>
  bestWay(one, other, { between: longest, apart: (a, b) => -reach(a, b), floor: -Infinity });

function bestWay(one: readonly Bit[], other: readonly Bit[], search: Search): Way {
  let pairs = bestPairs(wholeOf(one), wholeOf(other), search);
  for (let round = 0; round < rounds && pairs.some(isRough); round += 1)
    pairs = best(pairs.flatMap(pair => (isRough(pair) ? closer(pair, search) : pair)));
  const { way } = pairs.reduce((best, pair) => (pair.length < best.length ? pair : best));
  return [way[0].toArray(), way[1].toArray()];
}

const isRough = ({ off }: Pair) => off > exactly;

/** Halves the bit that bends more. */
function closer({ bits: [a, b] }: Pair, { between }: Search): Pair[] {
  return a.off > b.off ? a.halves().map(half => between(half, b)) : b.halves().map(half => between(a, half));
}

const least = ({ length, off }: Pair) => length - off;
/** The closest pairs come first, and of those that meet at one corner the roughest, which may come closer yet. */
const rank = ({ length, off }: Pair) => length - off / 10_000;

/**
 * Those that may hold the shortest way. All around a ring the way to a plane is equally short: to find one of these places
 * exactly takes what lies beside it, too.
 */
function best(pairs: Pair[]): Pair[] {
  const limit = Math.min(...pairs.map(({ length, off }) => length + off));
  const found = pairs.filter(pair => least(pair) <= limit).sort((a, b) => rank(a) - rank(b));
  const [first] = found;
  if (!first || found.length <= most) return found;
  const away = ({ way: [from, to] }: Pair) =>
    from.distanceToSquared(first.way[0]) + to.distanceToSquared(first.way[1]);
  const beside = found.splice(most / 2).sort((a, b) => away(a) - away(b));
  return [...found, ...beside.slice(0, most / 2)].sort((a, b) => rank(a) - rank(b));
}

function bestPairs(one: Group, other: Group, { between, apart, floor }: Search): Pair[] {
  let found: Pair[] = [];
  let limit = Infinity;
  const visit = (a: Group, b: Group): void => {
    if (limit <= floor || apart(a.box, b.box) > limit) return;
    if (a.bits.length === 1 && b.bits.length === 1) {
      const pair = between(a.bits[0] as Bit, b.bits[0] as Bit);
      limit = Math.min(limit, pair.length + pair.off);
      if (least(pair) > limit) return;
      found.push(pair);
      if (found.length < 4 * most) return;
      found = best(found);
      limit = Math.min(limit, found.length === most ? rank(found.at(-1) as Pair) : Infinity);
      return;
    }
    const isFirst = b.bits.length === 1 || (a.bits.length > 1 && sizeOf(a) > sizeOf(b));
    const pairs = isFirst
      ? partsOf(a).map(part => [part, b] as const)
      : partsOf(b).map(part => [a, part] as const);
    const ways = pairs.map(([a, b]) => apart(a.box, b.box));
    if ((ways[0] ?? 0) > (ways[1] ?? 0)) pairs.reverse();
    for (const [a, b] of pairs) visit(a, b);
  };
  visit(one, other);
  return best(found);
}

const size = new Vector3();
const sizeOf = ({ box }: Group) => box.getSize(size).lengthSq();

function groupOf(bits: readonly Bit[]): Group {
  const box = new Box3();
  for (const { corners, off } of bits)
    for (const { at } of corners) {
      box.min.min(size.copy(at).subScalar(off));
      box.max.max(size.copy(at).addScalar(off));
    }
  return { box, bits };
}

/** The shortest way, the longest and that from a centre are sought in the same bits. */
const wholeOf = remembered(groupOf);

/** What lies on either side of the middle of its box. */
function partsOf(group: Group): readonly Group[] {
  if (group.parts) return group.parts;
  const { box, bits } = group;
  const { x, y, z } = box.getSize(size);
  const axis = x >= y && x >= z ? 'x' : y >= z ? 'y' : 'z';
  const middle = (box.min[axis] + box.max[axis]) / 2;
  const sides: [Bit[], Bit[]] = [[], []];
  for (const bit of bits) sides[bit.corners.every(({ at }) => at[axis] < middle) ? 0 : 1].push(bit);
  const isDivided = sides.every(({ length }) => length > 0);
  const half = bits.length >> 1;
  group.parts = (isDivided ? sides : [bits.slice(0, half), bits.slice(half)]).map(groupOf);
  return group.parts;
}

function apart({ min, max }: Box3, other: Box3): number {
  const gap = (axis: 'x' | 'y' | 'z') =>
    Math.max(0, other.min[axis] - max[axis], min[axis] - other.max[axis]);
  return Math.hypot(gap('x'), gap('y'), gap('z'));
}

/** From the farthest corner of one box to that of the other. */
function reach({ min, max }: Box3, other: Box3): number {
  const way = (axis: 'x' | 'y' | 'z') => Math.max(max[axis] - other.min[axis], other.max[axis] - min[axis]);
  return Math.hypot(way('x'), way('y'), way('z'));
}

/** The longest way between two flat bits leads from corner to corner. */
function longest(a: Bit, b: Bit): Pair {
  const ways = a.corners.flatMap(({ at }) => b.corners.map(corner => [at, corner.at] as const));
  const way = ways.reduce((best, way) =>
    way[0].distanceTo(way[1]) > best[0].distanceTo(best[1]) ? way : best,
  );
  return { bits: [a, b], way, length: -way[0].distanceTo(way[1]), off: a.off + b.off };
}

/** The shortest way between two flat bits leads from a corner or a side of one to the other, unless they cross. */
function shortest(a: Bit, b: Bit): Pair {
  const way = [new Vector3(), new Vector3()] as const;
  let length = Infinity;
  const take = (from: Vector3, to: Vector3) => {
    const found = from.distanceToSquared(to);
    if (found >= length) return;
    length = found;
    way[0].copy(from);
    way[1].copy(to);
  };
  for (const side of sidesOf(a))
    for (const across of sidesOf(b)) {
      side.distanceSqToLine3(across, here, there);
      take(here, there);
    }
  for (const [bit, other, isFirst] of [
    [a, b, true],
    [b, a, false],
  ] as const) {
    const triangle = triangleOf(bit);
    if (!triangle) continue;
    for (const { at } of other.corners) {
      triangle.closestPointToPoint(at, here);
      if (isFirst) take(here, at);
      else take(at, here);
    }
    for (const side of sidesOf(other)) if (crosses(side, triangle)) take(here, here);
  }
  return { bits: [a, b], way, length: Math.sqrt(length), off: a.off + b.off };
}

const [here, there] = [new Vector3(), new Vector3()];

function sidesOf({ corners }: Bit): Line3[] {
  const points = corners.map(({ at }) => at);
  const [first] = points;
  const count = points.length === 3 ? 3 : 1;
  return points.slice(0, count).map((at, i) => new Line3(at, points[i + 1] ?? first));
}

function triangleOf({ corners: [a, b, c] }: Bit): Triangle | undefined {
  return a && b && c && new Triangle(a.at, b.at, c.at);
}

/** Leaves the place where they cross in `here`. */
const crosses = (side: Line3, triangle: Triangle): boolean =>
  triangle.getPlane(plane).intersectLine(side, here) !== null && triangle.containsPoint(here);

const plane = new Plane();
