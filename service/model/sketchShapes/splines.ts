// Smooth curves, in pieces that are drawn toward their own points.
import { add, between, distance, minus, times, type Vec2 } from '../geometry/flat.ts';

export type Pieces = readonly (readonly Vec2[])[];

/** Between all neighbours, then between those places, until one is left. Each round may have a share of its own. */
function drawnTogether(points: readonly Vec2[], share: (round: number) => number): Vec2 {
  let left = points;
  for (let round = 0; left.length > 1; round += 1) {
    const t = share(round);
    left = left.slice(1).map((to, i) => between(left[i] ?? to, to, t));
  }
  return left[0] ?? [0, 0];
}

export const bezier = (points: readonly Vec2[], t: number): Vec2 => drawnTogether(points, () => t);

/** The points that draw a part of the curve to the same course. */
export const partOfBezier = (points: readonly Vec2[], from: number, to: number): Vec2[] =>
  points.map((_, i) => drawnTogether(points, round => (round < i ? to : from)));

export function slopeOfBezier(points: readonly Vec2[], t: number): Vec2 {
  const steps = points.slice(1).map((to, i) => minus(to, points[i] ?? to));
  return times(bezier(steps, t), steps.length);
}

/** The curve through all points but the first and the last, which are the tips of its tangents. */
export function throughPoints(points: readonly Vec2[], closed = false): Pieces {
  const knots = knotsOf(points.slice(1, -1), closed);
  const tips = tipsAt(knots, closed);
  const [first, last] = [points[0], points.at(-1)];
  return knots.slice(1).map((to, i) => {
    const from = knots[i] ?? to;
    const [out, into] = [tips[i]?.next ?? from, tips[i + 1]?.back ?? to];
    const isEnd = (end: number) => !closed && i === end;
    return [from, (isEnd(0) && first) || out, (isEnd(knots.length - 2) && last) || into, to];
  });
}

/** Adds the tangents that the curve has if nobody pulls them. */
export function withTangents(through: readonly Vec2[], closed = false): Vec2[] {
  const tips = tipsAt(knotsOf(through, closed), closed);
  return [tips[0]?.next ?? [0, 0], ...through, tips.at(-1)?.back ?? [0, 0]];
}

const knotsOf = (through: readonly Vec2[], closed: boolean): readonly Vec2[] =>
  closed && through[0] ? [...through, through[0]] : through;

/**
 * The tips of the tangents on both sides of each knot. A curve bends evenly when each direction follows from the steps
 * beside the knot and from the directions at its neighbours: repeated rounds settle them all.
 */
function tipsAt(knots: readonly Vec2[], closed: boolean): { back: Vec2; next: Vec2 }[] {
  const steps = knots.slice(1).map((to, i) => {
    const from = knots[i] ?? to;
    const length = distance(from, to) || 1e-9;
    return { length, mean: times(minus(to, from), 1 / length) };
  });
  const last = steps.length;
  const step = (i: number) => steps[(i + last) % last] ?? { length: 1, mean: [0, 0] as Vec2 };
  /**
   * The direction at a knot lies between those to its neighbours, closer to that of the nearer one. An end has only
   * one.
   */
  const blend = (i: number, back: Vec2, next: Vec2): Vec2 => {
    if (!closed && i === 0) return next;
    if (!closed && i === last) return back;
    return between(back, next, step(i - 1).length / (step(i - 1).length + step(i).length));
  };
  const chords = knots.map((_, i) => blend(i, step(i - 1).mean, step(i).mean));
  const slopes = [...chords];
  const slope = (i: number) => slopes[closed ? (i + last) % last : i] ?? [0, 0];
  for (let round = 0; round < 15; round += 1)
    for (const [i, chord] of chords.entries())
      slopes[i] = minus(times(chord, 1.5), times(blend(i, slope(i - 1), slope(i + 1)), 0.5));
  return knots.map((knot, i) => ({
    back: minus(knot, times(slopes[i] ?? [0, 0], step(i - 1).length / 3)),
    next: add(knot, times(slopes[i] ?? [0, 0], step(i).length / 3)),
  }));
}
