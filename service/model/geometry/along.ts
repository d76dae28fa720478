// What messages tell of the way along an edge.
import type { Plain } from '../messages/records.ts';
import { middle, minus, unit, type Vec3 } from './vector.ts';

/** Length, ends, middle, and the directions at the ends. */
export function along(points: readonly Vec3[], L: number): Plain<'GeomData'> {
  const [start, end] = [points[0], points.at(-1)];
  if (!start || !end) return { L };
  return {
    L,
    SP: start,
    EP: end,
    MP: points.length === 2 ? middle(start, end) : points[points.length >> 1],
    SV: unit(minus(points[1] ?? end, start)),
    EV: unit(minus(end, points.at(-2) ?? start)),
  };
}

/** The pieces of a line through points, as pairs of places. */
export const segments = (points: number): number[] =>
  Array.from({ length: 2 * Math.max(0, points - 1) }, (_, i) => (i + 1) >> 1);
