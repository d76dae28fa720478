// Constraints that the user asks for.
import { type Command, type Parameters, Refusal } from '../../commands/command.ts';
import {
  bindsSame,
  type Constraint,
  isAround,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import { Kind } from '../solving/constraints.ts';
import type { Ways } from '../solving/giveWay.ts';
import { groupsOf } from '../solving/groups.ts';
import { settled } from '../solving/settle.ts';
import type { Bond } from './Bond.ts';
import { bondOfRow, constraintOf, picksOf } from './bonds.ts';
import { openSketchOf, put } from './openSketch.ts';

/** A curve that nothing holds to others yet goes to those that belong together. An axis stays. */
function looseGivesWay(sketch: SketchData, added: readonly Constraint[]): Ways {
  const loose = new Set(groupsOf(sketch).flatMap(({ curves }) => (curves.length === 1 ? curves : [])));
  const axes = added.flatMap(({ type, on }) => (type === Kind.SYMMETRY ? on[0]?.id : []));
  const goes = (curve: SketchCurve) => loose.has(curve) && !axes.includes(curve.id);
  return () => [curve => (goes(curve) ? 'nothing' : 'still'), () => 'nothing'];
}

const bind =
  (bondsOf: (parameters: Parameters) => readonly Bond[]): Command =>
  (run, parameters) => {
    const { sketch } = openSketchOf(run);
    const constraints = bondsOf(parameters).map(bond => constraintOf(run, sketch, [], bond));
    const isNew = (constraint: Constraint) => !sketch.constraints.some(other => bindsSame(other, constraint));
    const added = constraints.filter(isNew);
    const next = settled(sketch, added, looseGivesWay(sketch, added));
    // What is wrong between pieces of the model stays wrong, whatever changes in the sketch.
    if (next.constraints.some(one => one.status && isAround(one) && !sketch.constraints.includes(one)))
      throw new Refusal('无法满足该约束');
    put(run, next);
  };

export const constraintCommands: Record<string, Command> = {
  addConstraint: bind(parameters => [{ type: parameters.Type, picks: picksOf(parameters) }]),
  addConstraints: bind(({ Constraints }) => Constraints.map(bondOfRow)),
};
