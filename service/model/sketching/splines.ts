// Smooth curves, in pieces that are drawn toward their own points.
import { add, between, distance, minus, times, type Vec2 } from './flat.ts';

export type Pieces = readonly (readonly Vec2[])[];

export function bezier(points: readonly Vec2[], t: number): Vec2 {
  let left = points;
  while (left.length > 1) left = left.slice(1).map((to, i) => between(left[i] ?? to, to, t));
  return left[0] ?? [0, 0];
}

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

/** The tips of the tangents on both sides of each knot. The nearer neighbour has more say in the direction. */
function tipsAt(knots: readonly Vec2[], closed: boolean): { back: Vec2; next: Vec2 }[] {
  const steps = knots.slice(1).map((to, i) => {
    const from = knots[i] ?? to;
    const length = distance(from, to) || 1e-9;
    return { length, mean: times(minus(to, from), 1 / length) };
  });
  const last = steps.length;
  const step = (i: number) => steps[(i + last) % last] ?? { length: 1, mean: [0, 0] as Vec2 };
  const within = (i: number): Vec2 => {
    const [back, next] = [step(i - 1), step(i)];
    const sum = add(times(back.mean, next.length), times(next.mean, back.length));
    return times(sum, 1 / (back.length + next.length));
  };
  const slope = (i: number): Vec2 => {
    if (closed || (i > 0 && i < last)) return within(i);
    return i === 0 ? minus(times(step(0).mean, 2), within(1)) : minus(times(step(-1).mean, 2), within(i - 1));
  };
  return knots.map((knot, i) => ({
    back: minus(knot, times(slope(i), step(i - 1).length / 3)),
    next: add(knot, times(slope(i), step(i).length / 3)),
  }));
}
