// What users do with the features of a part. `PartMaker.ts` then makes the part anew, and finds what can't be made any more.
import { changeFeature, type Feature, type State, withoutFeature } from '../state/state.ts';
import { type Command, changing, Refusal } from './command.ts';

const [DELETE, SUPPRESS] = [1, 2];

/** The feature that a command names, unless its flag forbids the command. */
function feature(state: State, id: number, forbidden = 0): Feature {
  const found = state.features.find(known => known.id === id);
  if (!found) throw new Refusal('特征不存在');
  if ((found.flag ?? 0) & forbidden) throw new Refusal('该特征不允许此操作');
  return found;
}

const suppress = (suppressed: boolean) =>
  changing((state, { Hid }) => changeFeature(state, feature(state, Hid, SUPPRESS).id, { suppressed }));

export const featureCommands: Record<string, Command> = {
  deleteFeature: changing((state, { Hid }) => withoutFeature(state, feature(state, Hid, DELETE).id)),
  suppressFeature: suppress(true),
  unsuppressFeature: suppress(false),
  /** The bar goes to right behind the feature. */
  rollBack: changing((state, { Hid }) => ({
    ...state,
    bar: state.features.indexOf(feature(state, Hid)) + 1,
  })),
  rollForward: changing(state => ({ ...state, bar: state.features.length })),
};
