// What a drawing tool has under way, and how undo leads back through it.
import type { ElementView } from '../../scene/types.ts';
import type { PickedPoint } from '../inference/Inferred.ts';
import type { TypedSize } from './OfferedSizes.ts';
import type { Count, Option } from './SketchTool.ts';

/** A piece of a chain, or a size that was typed. */
export interface Done {
  /** The points that were set before it: undo leads back to them. */
  from: readonly PickedPoint[];
  /** With so many points the user goes on after it. */
  kept: number;
  size?: TypedSize;
}

export interface Drawing {
  /** The points of the shape that isn't drawn yet. */
  picks: readonly PickedPoint[];
  done: readonly Done[];
  count?: Count | undefined;
  option?: Option | undefined;
  /** The finger has rested on it: it shows its directions until the next point is set. */
  guide?: ElementView | undefined;
}

/** With how many points the user has gone on after the last piece or size. */
export const keptPoints = ({ done }: Drawing): number => done.at(-1)?.kept ?? 0;

/** How many points he has set since. */
export const newPoints = (drawing: Drawing): number => drawing.picks.length - keptPoints(drawing);

/** Takes back the last point. Without a new one it leaves the last piece or size, which the sketch's own undo takes away. */
export function stepBack(drawing: Drawing): Partial<Drawing> {
  const { picks, done } = drawing;
  if (newPoints(drawing) > 0) return { picks: picks.slice(0, -1) };
  const last = done.at(-1);
  return last ? { picks: last.from, done: done.slice(0, -1) } : {};
}
