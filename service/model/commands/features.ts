// What users do with the features of a part. `PartMaker.ts` then makes the part anew, and finds what can't be made any more.
import { elementsOf } from '../state/differences.ts';
import {
  changeFeature,
  type Feature,
  isLedBy,
  type State,
  withoutFeature,
  withoutLead,
} from '../state/state.ts';
import { type Command, changing, Refusal, type Run } from './command.ts';

const [DELETE, SUPPRESS] = [1, 2];

/** The feature that a command names, unless its flag forbids the command. */
function feature(state: State, id: number, forbidden = 0): Feature {
  const found = state.features.find(known => known.id === id);
  if (!found) throw new Refusal('特征不存在');
  if ((found.flag ?? 0) & forbidden) throw new Refusal('该特征不允许此操作');
  return found;
}

/** What a feature has made goes with it. Sketches that have followed that stay as they are now. */
function withoutPieces(state: State, id: number, { document }: Run): State {
  const { entities, sketches } = document.contentOf(state);
  const made = [...entities.values()].filter(({ FID }) => FID === id);
  const pieces = new Set(made.flatMap(entity => [entity.ID ?? 0, ...elementsOf(entity)]));
  return withoutLead(state, sketches, isLedBy(pieces));
}

export const featureCommands: Record<string, Command> = {
  deleteFeature: changing((state, { Hid }, run) => {
    const { id } = feature(state, Hid, DELETE);
    return withoutFeature(withoutPieces(state, id, run), id);
  }),
  suppressFeature: changing((state, { Hid }, run) => {
    const { id } = feature(state, Hid, SUPPRESS);
    return changeFeature(withoutPieces(state, id, run), id, { suppressed: true });
  }),
  unsuppressFeature: changing((state, { Hid }) =>
    changeFeature(state, feature(state, Hid, SUPPRESS).id, { suppressed: false }),
  ),
  /** The bar goes to right behind the feature. */
  rollBack: changing((state, { Hid }) => ({
    ...state,
    bar: state.features.indexOf(feature(state, Hid)) + 1,
  })),
  rollForward: changing(state => ({ ...state, bar: state.features.length })),
};
