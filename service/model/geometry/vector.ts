// Vectors and frames in space, and the lists of coordinates in which messages have them.
export type Vec3 = readonly [number, number, number];

/** Lists of coordinates hold three numbers a point. */
export const pointAt = (values: ArrayLike<number>, i: number): Vec3 => [
  values[3 * i] ?? 0,
  values[3 * i + 1] ?? 0,
  values[3 * i + 2] ?? 0,
];
export const pointsOf = (values: ArrayLike<number>): Vec3[] =>
  Array.from({ length: values.length / 3 }, (_, i) => pointAt(values, i));

export const add = (a: Vec3, b: Vec3): Vec3 => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const minus = (a: Vec3, b: Vec3): Vec3 => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const times = (a: Vec3, factor: number): Vec3 => [a[0] * factor, a[1] * factor, a[2] * factor];
export const dot = (a: Vec3, b: Vec3): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const cross = (a: Vec3, b: Vec3): Vec3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
export const size = (a: Vec3): number => Math.hypot(...a);
export const unit = (a: Vec3): Vec3 => times(a, 1 / (size(a) || 1));
/** What is left of a way without the part that leads along the axis. */
export const across = (axis: Vec3, way: Vec3): Vec3 => minus(way, times(axis, dot(way, axis)));
/** Two directions in the plane with this normal, at right angles to each other. */
export function planeAxes(normal: Vec3): readonly [Vec3, Vec3] {
  const x = unit(across(normal, Math.abs(normal[0]) < 0.9 ? [1, 0, 0] : [0, 1, 0]));
  return [x, cross(normal, x)];
}
export const middle = (a: Vec3, b: Vec3): Vec3 => times(add(a, b), 0.5);
/** The point as text. Points that differ only by rounding have the same text. */
export const print = (a: Vec3): string =>
  a.map(number => (Math.round(number * 1e5) / 1e5 + 0).toString()).join();

/** Axes and origin of a plane. */
export type Frame = { readonly x: Vec3; readonly y: Vec3; readonly z: Vec3; readonly origin: Vec3 };
export const WORLD: Frame = { x: [1, 0, 0], y: [0, 1, 0], z: [0, 0, 1], origin: [0, 0, 0] };

/** A direction given in the frame's axes. */
export const turn = ({ x, y, z }: Frame, [a, b, c]: Vec3): Vec3 =>
  add(add(times(x, a), times(y, b)), times(z, c));
export const place = (frame: Frame, point: Vec3): Vec3 => add(turn(frame, point), frame.origin);
/** Places all points of a list. A large model has a million, so none of them becomes a list of its own. */
export function placeAll({ x, y, z, origin }: Frame, points: ArrayLike<number>): Float64Array {
  const placed = new Float64Array(points.length);
  for (let at = 0; at < points.length; at += 3) {
    const [a, b, c] = [points[at] as number, points[at + 1] as number, points[at + 2] as number];
    placed[at] = a * x[0] + b * y[0] + c * z[0] + origin[0];
    placed[at + 1] = a * x[1] + b * y[1] + c * z[1] + origin[1];
    placed[at + 2] = a * x[2] + b * y[2] + c * z[2] + origin[2];
  }
  return placed;
}
/** Where a point of the world lies in a frame without scale. */
export const placeBack = ({ x, y, z, origin }: Frame, point: Vec3): Vec3 => {
  const way = minus(point, origin);
  return [dot(way, x), dot(way, y), dot(way, z)];
};
/** Whether it only shifts what is placed in it. */
export const isShift = ({ x, y }: Frame): boolean => size(minus(x, WORLD.x)) + size(minus(y, WORLD.y)) < 1e-9;
/** The 12 numbers in which messages carry a frame. */
export const numbers = ({ x, y, z, origin }: Frame): number[] => [...x, ...y, ...z, ...origin];

export const frameOf = (matrix: ArrayLike<number>): Frame => ({
  x: pointAt(matrix, 0),
  y: pointAt(matrix, 1),
  z: pointAt(matrix, 2),
  origin: pointAt(matrix, 3),
});

/** The same directions in another scale and at another origin. */
export const scaled = ({ x, y, z }: Frame, scale: number, origin: Vec3 = [0, 0, 0]): Frame => ({
  x: times(x, scale),
  y: times(y, scale),
  z: times(z, scale),
  origin,
});

/** Turns the world as somebody sees it who looks from this direction: x to the right, y up, z towards him. */
export function viewFrom(towards: Vec3, up: Vec3): Frame {
  const z = unit(towards);
  const x = unit(cross(up, z));
  const y = cross(z, x);
  return { x: [x[0], y[0], z[0]], y: [x[1], y[1], z[1]], z: [x[2], y[2], z[2]], origin: [0, 0, 0] };
}

/** The world frame of what stands in another frame. */
export const within = (outer: Frame, inner: Frame): Frame => ({
  x: turn(outer, inner.x),
  y: turn(outer, inner.y),
  z: turn(outer, inner.z),
  origin: place(outer, inner.origin),
});
