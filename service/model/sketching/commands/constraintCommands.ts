// Adds the constraints that the user asks for.
import { type Command, type Parameters, Refusal } from '../../commands/command.ts';
import { bindsSame, type Constraint, isAround } from '../../state/sketch.ts';
import { settled } from '../solving/settle.ts';
import type { Bond } from './Bond.ts';
import { bondOfRow, constraintOf, picksOf } from './bonds.ts';
import { oneGoesToOthers } from './lastGivesWay.ts';
import { openSketchOf, put } from './openSketch.ts';

const bind =
  (bondsOf: (parameters: Parameters) => readonly Bond[]): Command =>
  (run, parameters) => {
    const { sketch } = openSketchOf(run);
    const constraints = bondsOf(parameters).map(bond => constraintOf(run, sketch, [], bond));
    const isNew = (constraint: Constraint) => !sketch.constraints.some(other => bindsSame(other, constraint));
    const added = constraints.filter(isNew);
    const next = settled(sketch, added, oneGoesToOthers(added, sketch));
    // What is wrong between pieces of the model stays wrong, whatever changes in the sketch.
    if (next.constraints.some(one => one.status && isAround(one) && !sketch.constraints.includes(one)))
      throw new Refusal('无法满足该约束');
    put(run, next);
  };

export const constraintCommands: Record<string, Command> = {
  addConstraint: bind(parameters => [{ type: parameters.Type, picks: picksOf(parameters) }]),
  addConstraints: bind(({ Constraints }) => Constraints.map(bondOfRow)),
};
