// Deletes curves, dimensions and constraints, with the constraints that bind them.
import type { Command, Run } from '../../commands/command.ts';
import type { SketchData } from '../../state/sketch.ts';
import { settled } from '../solving/settle.ts';
import { handedOn, stillHeld } from './joints.ts';
import { openSketchOf, put } from './openSketch.ts';
import { heldByPieces } from './remaining/pieces.ts';
import { inherited } from './remaining/withoutSource.ts';

export function without(run: Run, sketch: SketchData, ids: readonly number[]): SketchData {
  const isLeft = ({ id }: { readonly id: number }) => !ids.includes(id);
  const curves = sketch.curves.filter(isLeft);
  const held = heldByPieces(sketch, ids);
  const constraints = held
    .map(one => handedOn(held, one, place => !isLeft(place)))
    .filter(one => isLeft(one) && one.on.every(isLeft));
  const left = { ...sketch, curves, constraints: stillHeld(curves, constraints) };
  // What the user deletes himself isn't to hold any longer.
  const before = sketch.constraints.filter(one => isLeft(one) || one.leads);
  const own = inherited(run, { ...sketch, constraints: before }, left);
  return settled({ ...left, constraints: [...left.constraints, ...own] });
}

export const deletingCommands: Record<string, Command> = {
  delElements: (run, { ElementIds }) => put(run, without(run, openSketchOf(run).sketch, ElementIds)),
};
