// Vectors in a plane, such as that of a sketch.

export type Vec2 = readonly [number, number];

export const add = (a: Vec2, b: Vec2): Vec2 => [a[0] + b[0], a[1] + b[1]];
export const minus = (a: Vec2, b: Vec2): Vec2 => [a[0] - b[0], a[1] - b[1]];
export const times = (a: Vec2, factor: number): Vec2 => [a[0] * factor, a[1] * factor];
export const dot = (a: Vec2, b: Vec2): number => a[0] * b[0] + a[1] * b[1];
/** Positive when the second vector lies to the left of the first. */
export const cross = (a: Vec2, b: Vec2): number => a[0] * b[1] - a[1] * b[0];
export const size = (a: Vec2): number => Math.hypot(a[0], a[1]);
export const unit = (a: Vec2): Vec2 => times(a, 1 / (size(a) || 1));
export const left = ([x, y]: Vec2): Vec2 => [-y, x];
export const distance = (a: Vec2, b: Vec2): number => Math.hypot(a[0] - b[0], a[1] - b[1]);
/** Counted from the nearer end, so that a place far beyond two points that lie close together is exact, too. */
export const between = (a: Vec2, b: Vec2, share = 0.5): Vec2 =>
  share > 0.5 ? add(b, times(minus(a, b), 1 - share)) : add(a, times(minus(b, a), share));
export const angleOf = ([x, y]: Vec2): number => Math.atan2(y, x);
export const toward = (angle: number, length = 1): Vec2 => [
  length * Math.cos(angle),
  length * Math.sin(angle),
];

export const FULL = 2 * Math.PI;
/** The same angle, in the turn that begins at 0. */
export const wrapped = (angle: number): number => ((angle % FULL) + FULL) % FULL;
