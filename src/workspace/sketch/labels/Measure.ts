// The sizes that a drawing tool shows, and that the user may type once the shape is there.
import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands, type TypedValue } from '../kernel/SketchCommands.ts';

export interface Size {
  title: string;
  /** What stands before the number: "R" for a radius. */
  sign?: string;
  value: number;
  unit?: 'mm' | '°';
  /** Where it stands in the sketch. */
  at: Vector3;
}

export interface Measure extends Size {
  /** Gives the typed value to what the tool has created. */
  drive(created: readonly ElementId[], value: TypedValue): KernelCommand;
}

function between(from: Vector3, to: Vector3, words: { title: string; sign: string }, place: number): Measure {
  const at = from.clone().add(to).divideScalar(2);
  return {
    ...words,
    value: from.distanceTo(to),
    at,
    drive: (created, value) =>
      SketchCommands.createDimension(
        { of: [{ id: created[place] ?? 0, snap: 0, point: fromXoy(to) }], position: fromXoy(at) },
        value,
      ),
  };
}

/** `place` tells which of the created curves it measures. */
export const radiusOf = (center: Vector3, rim: Vector3, place = 0) =>
  between(center, rim, { title: '半径', sign: 'R' }, place);
export const lengthOf = (start: Vector3, end: Vector3, place = 0) =>
  between(start, end, { title: '长度', sign: '' }, place);
