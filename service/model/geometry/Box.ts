// Boxes along the axes: what lies in two of them can only touch if they do.
import { boxOf, type Triangle } from './mesh.ts';
import { pointAt, type Vec3 } from './vector.ts';

export type Box = { readonly low: Vec3; readonly high: Vec3 };

/** The box around the points of several lists. */
export function boxAround(lists: readonly ArrayLike<number>[]): Box {
  const boxes = lists.map(boxOf).flatMap(({ MinCorner, MaxCorner }) => [...MinCorner, ...MaxCorner]);
  const { MinCorner, MaxCorner } = boxOf(boxes);
  return { low: pointAt(MinCorner, 0), high: pointAt(MaxCorner, 0) };
}

/** A large model has a million triangles, so this makes no lists on the way. */
export const boxOfTriangle = ([a, b, c]: Triangle): Box => ({
  low: [Math.min(a[0], b[0], c[0]), Math.min(a[1], b[1], c[1]), Math.min(a[2], b[2], c[2])],
  high: [Math.max(a[0], b[0], c[0]), Math.max(a[1], b[1], c[1]), Math.max(a[2], b[2], c[2])],
});

/** Whether more than the gap lies between them. */
export const areApart = ({ low, high }: Box, other: Box, gap = 0): boolean =>
  other.low[0] > high[0] + gap ||
  other.high[0] + gap < low[0] ||
  other.low[1] > high[1] + gap ||
  other.high[1] + gap < low[1] ||
  other.low[2] > high[2] + gap ||
  other.high[2] + gap < low[2];
