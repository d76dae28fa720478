// Boxes around what is drawn. Most of a sketch lies apart, and boxes tell that at once.
import type { Vec2 } from '../geometry/flat.ts';

export type Box = { readonly low: Vec2; readonly high: Vec2 };

export function boxOf(points: readonly Vec2[], room = 0): Box {
  let [left, below, right, above] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    left = Math.min(left, x);
    below = Math.min(below, y);
    right = Math.max(right, x);
    above = Math.max(above, y);
  }
  return { low: [left - room, below - room], high: [right + room, above + room] };
}

export const areApart = (a: Box, b: Box): boolean =>
  a.high[0] < b.low[0] || b.high[0] < a.low[0] || a.high[1] < b.low[1] || b.high[1] < a.low[1];
