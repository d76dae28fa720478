// The planes that every part begins with, and how large any datum plane is drawn.
import type { Plain } from '../messages/records.ts';
import { type Frame, WORLD } from './vector.ts';

/** The top plane looks up. Its y axis, like that of a drawing seen from above, leads to the back. */
export const TOP: Frame = { x: [1, 0, 0], y: [0, 0, -1], z: [0, 1, 0], origin: [0, 0, 0] };

export const standardPlanes: readonly { key: string; name: string; frame: Frame }[] = [
  { key: 'XY', name: '前视基准面', frame: WORLD },
  { key: 'YZ', name: '右视基准面', frame: { x: [0, 0, -1], y: [0, 1, 0], z: [1, 0, 0], origin: [0, 0, 0] } },
  { key: 'XZ', name: '上视基准面', frame: TOP },
];

/** A square about the plane's origin. */
export const definition = ({ x, z, origin }: Frame, half = 100): Plain<'DefDataMessage'> => ({
  O: origin,
  N: z,
  X: x,
  Top: half,
  Bottom: -half,
  Left: -half,
  Right: half,
});
