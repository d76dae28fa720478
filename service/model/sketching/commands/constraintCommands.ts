// Adds the constraints that the user asks for, and decides which of the curves goes to the other.
import { type Command, type Parameters, Refusal } from '../../commands/command.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import {
  bindsSame,
  type Constraint,
  firstOf,
  isAround,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import { Kind } from '../solving/constraints.ts';
import type { Attempts } from '../solving/giveWay.ts';
import { groupsOf } from '../solving/groups.ts';
import type { Keeps, Kept } from '../solving/mover.ts';
import { settled } from '../solving/settle.ts';
import type { Bond } from './Bond.ts';
import { bondOfRow, constraintOf, picksOf } from './bonds.ts';
import { lastGivesWay } from './lastGivesWay.ts';
import { openSketchOf, put } from './openSketch.ts';

/**
 * What was drawn last goes to what stood there before, but first of all a curve that nothing holds to others yet. An axis stays.
 * A hole keeps its size, if it can, while a line may get another length and direction. A corner takes both its sides along.
 */
function lastGoes(sketch: SketchData, added: readonly Constraint[]): Attempts {
  const loose = new Set(groupsOf(sketch).flatMap(({ curves }) => (curves.length === 1 ? curves : [])));
  const places = added.flatMap(({ type, on }) => (type === Kind.SYMMETRY ? on.slice(1) : on));
  const isBound = ({ id }: SketchCurve) => places.some(place => place.id === id);
  const bound = sketch.curves.filter(isBound).sort((a, b) => firstOf(a).id - firstOf(b).id);
  const last = bound.findLast(curve => loose.has(curve)) ?? bound.at(-1);
  const corner = places.filter(({ id, snap }) => id === last?.id && snap !== Snap.ALL);
  const meeting = new Set(
    sketch.constraints.flatMap(({ type, on }) =>
      type === Kind.COINCIDENCE &&
      on.some(place => corner.some(end => end.id === place.id && end.snap === place.snap))
        ? on.map(({ id }) => id)
        : [],
    ),
  );
  const lastKeeps =
    (kept: Kept): Keeps =>
    curve =>
      curve === last ? kept : meeting.has(curve.id) ? 'nothing' : 'still';
  return group => [
    ...(last?.kind === 'line' ? [] : [lastKeeps('form')]),
    lastKeeps('nothing'),
    curve => (isBound(curve) ? 'nothing' : 'still'),
    ...lastGivesWay(added, sketch.constraints)(group),
  ];
}

const bind =
  (bondsOf: (parameters: Parameters) => readonly Bond[]): Command =>
  (run, parameters) => {
    const { sketch } = openSketchOf(run);
    const constraints = bondsOf(parameters).map(bond => constraintOf(run, sketch, [], bond));
    const isNew = (constraint: Constraint) => !sketch.constraints.some(other => bindsSame(other, constraint));
    const added = constraints.filter(isNew);
    const next = settled(sketch, added, lastGoes(sketch, added));
    // What is wrong between pieces of the model stays wrong, whatever changes in the sketch.
    if (next.constraints.some(one => one.status && isAround(one) && !sketch.constraints.includes(one)))
      throw new Refusal('无法满足该约束');
    put(run, next);
  };

export const constraintCommands: Record<string, Command> = {
  addConstraint: bind(parameters => [{ type: parameters.Type, picks: picksOf(parameters) }]),
  addConstraints: bind(({ Constraints }) => Constraints.map(bondOfRow)),
};
