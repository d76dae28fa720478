import { Vector3 } from 'three';

/** What circles and arcs run on. */
export interface Round {
  center: Vector3;
  radius: number;
  /** Two points on it that stay there, whatever else changes. */
  over?: readonly [Vector3, Vector3];
}

/**
 * How many times as long as an arc its radius may be. Flatter ones look straight, and with a centre so far away the kernel
 * loses the curves that are bound to them.
 */
const flattest = 50;
export const isBent = (radius: number, length: number) => radius < flattest * length;

/** The circle through three points of the sketch; none through points that lie nearly on one line. */
export function roundThrough(a: Vector3, b: Vector3, c: Vector3): Round | undefined {
  const [toB, toC] = [b.clone().sub(a), c.clone().sub(a)];
  const twice = 2 * (toB.x * toC.y - toB.y * toC.x);
  const [squareB, squareC] = [toB.lengthSq(), toC.lengthSq()];
  const x = (toC.y * squareB - toB.y * squareC) / twice;
  const y = (toB.x * squareC - toC.x * squareB) / twice;
  const radius = Math.hypot(x, y);
  return isBent(radius, Math.sqrt(Math.max(squareB, squareC)))
    ? { center: new Vector3(a.x + x, a.y + y), radius, over: [a, b] }
    : undefined;
}

/** The way round from the start to the end that leads through a third point. */
export function isClockwise(start: Vector3, end: Vector3, via: Vector3): boolean {
  const [toEnd, toVia] = [end.clone().sub(start), via.clone().sub(start)];
  return toEnd.x * toVia.y - toEnd.y * toVia.x > 0;
}
