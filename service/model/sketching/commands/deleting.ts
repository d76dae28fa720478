// Deletes elements together with the constraints that bind them.
import type { Command } from '../../commands/command.ts';
import type { SketchData } from '../../state/sketch.ts';
import { settled } from '../solving/settle.ts';
import { handedOn, stillHeld } from './joints.ts';
import { openSketchOf, put } from './openSketch.ts';
import { heldByPieces } from './pieces.ts';

export function without(sketch: SketchData, ids: readonly number[]): SketchData {
  const isLeft = ({ id }: { readonly id: number }) => !ids.includes(id);
  const curves = sketch.curves.filter(isLeft);
  const held = heldByPieces(sketch, ids);
  const constraints = held
    .map(one => handedOn(held, one, place => !isLeft(place)))
    .filter(one => isLeft(one) && one.on.every(isLeft));
  return settled({ ...sketch, curves, constraints: stillHeld(curves, constraints) });
}

export const deletingCommands: Record<string, Command> = {
  delElements: (run, { ElementIds }) => put(run, without(openSketchOf(run).sketch, ElementIds)),
};
