// The commands that the kernel knows. Most give the part's next state; the reply then tells the difference.

import type { PartDocument } from './PartDocument.ts';
import { queries } from './queries.ts';
import type { PlainMessage } from './records.ts';
import { changeFeature, type State, withoutFeature } from './state.ts';

/** What a command list has come to so far. */
export type Run = {
  readonly document: PartDocument;
  state: State;
  /** The operation that the reply names: the last one that changed something. */
  mode: string;
  /** An answer to a question takes the place of the changes. */
  answer?: PlainMessage | undefined;
};

// biome-ignore lint/suspicious/noExplicitAny: each command has parameters of its own
export type Parameters = any;
export type Command = (run: Run, parameters: Parameters) => void;

export class Refusal extends Error {}

/** A command that makes another state under its own name or a broader one. */
function changing(next: (state: State, parameters: Parameters, run: Run) => State, mode?: string): Command {
  return (run, parameters) => {
    run.state = next(run.state, parameters, run);
    run.mode = mode ?? parameters.Type;
  };
}

function feature(state: State, id: number) {
  const found = state.features.find(known => known.id === id);
  if (!found) throw new Refusal('特征不存在');
  return found;
}

const suppress = (suppressed: boolean) =>
  changing((state, { Hid }) => {
    if ((feature(state, Hid).flag ?? 0) & 2) throw new Refusal('该特征不能抑制');
    return changeFeature(state, Hid, { suppressed });
  });

export const commands: Record<string, Command> = {
  undo: run => {
    run.answer = run.document.undo();
    if (!run.answer) throw new Refusal('没有可撤销的操作');
  },
  redo: run => {
    run.answer = run.document.redo();
    if (!run.answer) throw new Refusal('没有可重做的操作');
  },

  deleteFeature: changing((state, { Hid }) => {
    if ((feature(state, Hid).flag ?? 0) & 1) throw new Refusal('该特征不能删除');
    return withoutFeature(state, Hid);
  }),
  suppressFeature: suppress(true),
  unsuppressFeature: suppress(false),
  /** The bar goes to right behind the feature. */
  rollBack: changing((state, { Hid }) => ({
    ...state,
    bar: state.features.indexOf(feature(state, Hid)) + 1,
  })),
  rollForward: changing(state => ({ ...state, bar: state.features.length })),

  setEntityVisible: changing((state, { EntityIds, IsVisible, IsAll, IsExcept }, { document }) => {
    const named = new Set<string>(EntityIds);
    const shown = new Map(state.shown);
    for (const [id, { TID = '' }] of document.content.entities)
      if (IsAll || named.has(TID) !== Boolean(IsExcept)) shown.set(id, Boolean(IsVisible));
    return { ...state, shown };
  }, 'attribute'),

  ...queries,
};
