// Deletes curves, dimensions and constraints, with the constraints that bind them.
import type { Command, Run } from '../../commands/command.ts';
import type { Constraint, SketchData } from '../../state/sketch.ts';
import { levels } from '../solving/constraints.ts';
import { settled } from '../solving/settle.ts';
import { handedOn, shared, stillHeld } from './joints.ts';
import { openSketchOf, put } from './openSketch.ts';
import { heldByPieces } from './remaining/pieces.ts';
import { inherited } from './remaining/withoutSource.ts';

/** What would only be bound to itself. */
const isIdle = ({ type, on: [a, b] }: Constraint): boolean =>
  shared.includes(type) && a?.id === b?.id && a?.snap === b?.snap;

export function without(run: Run, sketch: SketchData, ids: readonly number[]): SketchData {
  const isLeft = ({ id }: { readonly id: number }) => !ids.includes(id);
  const curves = sketch.curves.filter(isLeft);
  const held = heldByPieces(sketch, ids);
  const constraints = held
    .map(one => handedOn([...held, ...sketch.constraints], one, place => !isLeft(place)))
    .filter(one => isLeft(one) && one.on.every(isLeft) && !isIdle(one));
  const left = { ...sketch, curves, constraints: stillHeld(curves, constraints) };
  // What the user deletes himself isn't to hold any longer.
  const before = sketch.constraints.filter(one => isLeft(one) || one.leads);
  const own = inherited(run, { ...sketch, constraints: before }, left);
  return settled({ ...left, constraints: [...left.constraints, ...own] });
}

export const deletingCommands: Record<string, Command> = {
  delElements: (run, { ElementIds }) => {
    const { sketch } = openSketchOf(run);
    const isGone = ({ id }: { readonly id: number }) => ElementIds.includes(id);
    const held = new Set(
      sketch.constraints
        .filter(isGone)
        .flatMap(one => (levels.includes(one.type) ? one.on.map(({ id }) => id) : [])),
    );
    const curves = sketch.curves.map(curve => (held.has(curve.id) ? { ...curve, isLetGo: true } : curve));
    put(run, without(run, held.size > 0 ? { ...sketch, curves } : sketch, ElementIds));
  },
};
