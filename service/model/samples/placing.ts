// Where the instances of the sample assemblies stand. Their parts stand upright, so they turn about the y axis.
import { type Frame, type Vec3, WORLD } from '../geometry/vector.ts';

export const lifted = (height: number): Frame => ({ ...WORLD, origin: [0, height, 0] });

/** Upside down, with its foot at the height. */
export const hanging = (height: number): Frame => ({
  x: [1, 0, 0],
  y: [0, -1, 0],
  z: [0, 0, -1],
  origin: [0, height, 0],
});

/** Turned about the upright axis and moved out along what was its x axis. */
export function around(angle: number, radius = 0, height = 0): Frame {
  const [cosine, sine] = [Math.cos(angle), Math.sin(angle)];
  const x: Vec3 = [cosine, 0, -sine];
  return { x, y: [0, 1, 0], z: [sine, 0, cosine], origin: [radius * cosine, height, -radius * sine] };
}
