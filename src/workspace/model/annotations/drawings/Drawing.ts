import type { Vector2Like, Vector3 } from 'three';
import type { DrawingRecord } from '../DimensionParams.ts';
import type { Ink } from '../Ink.ts';

/** Draws what belongs to the text's place, which the user may have moved. A label's leader starts elsewhere. */
export type Draw = (ink: Ink, anchor: Vector2Like, leaderStart?: Vector2Like) => void;

/** Prepares what doesn't change any more; `flat` takes points of the model into the plane of the drawing. */
export type Drawing = (record: DrawingRecord, flat: (point: Vector3) => Vector3) => Draw;

export const minus = (a: Vector2Like, b: Vector2Like): Vector2Like => ({ x: a.x - b.x, y: a.y - b.y });

export const reversed = ({ x, y }: Vector2Like): Vector2Like => ({ x: -x, y: -y });

export function unitOf({ x, y }: Vector2Like): Vector2Like {
  const length = Math.hypot(x, y) || 1;
  return { x: x / length, y: y / length };
}

export const ahead = (from: Vector2Like, way: Vector2Like, distance: number): Vector2Like => ({
  x: from.x + way.x * distance,
  y: from.y + way.y * distance,
});

/** From the x axis, between 0 and a whole turn. */
export const angleTo = ({ x, y }: Vector2Like): number => (Math.atan2(y, x) + 2 * Math.PI) % (2 * Math.PI);

/** Whether arrow heads stand inside what is measured and point outwards. `automatic` holds where the record doesn't say. */
export const headsInside = ({ arrowPos }: DrawingRecord, automatic: boolean): boolean =>
  arrowPos ? arrowPos === 1 : automatic;
