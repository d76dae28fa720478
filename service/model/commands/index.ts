// The commands that the kernel knows, by their names.
import type { Plain, PlainMessage } from '../messages/records.ts';
import { moveFaceCommands } from '../moving/commands.ts';
import type { PartDocument } from '../part/PartDocument.ts';
import { sketchCommands } from '../sketching/commands/index.ts';
import {
  answerOf,
  type Command,
  changing,
  type KernelCommand,
  parametersOf,
  Refusal,
  type Run,
} from '../state/command.ts';
import { changeFeature, type Feature, type State, withoutFeature } from '../state/state.ts';
import { variableCommands } from '../state/variables.ts';
import { datumCommands } from './datums.ts';
import { queries } from './queries.ts';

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

const history: Record<string, Command> = {
  undo: run => {
    run.answer = run.document.undo();
    if (!run.answer) throw new Refusal('没有可撤销的操作');
    run.state = run.document.state;
  },
  redo: run => {
    run.answer = run.document.redo();
    if (!run.answer) throw new Refusal('没有可重做的操作');
    run.state = run.document.state;
  },
};

const features: Record<string, Command> = {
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

/** Clients name a body by its topology id. */
function entityId({ content }: Run['document'], topologyId: string): number {
  for (const [id, { TID }] of content.entities) if (TID === topologyId) return id;
  throw new Refusal('实体不存在');
}

const entities: Record<string, Command> = {
  setEntityVisible: changing((state, { EntityIds, IsVisible, IsAll, IsExcept }, { document }) => {
    const named = new Set<string>(EntityIds);
    const shown = new Map(state.shown);
    for (const [id, { TID = '' }] of document.content.entities)
      if (IsAll || named.has(TID) !== Boolean(IsExcept)) shown.set(id, Boolean(IsVisible));
    return { ...state, shown };
  }, 'attribute'),
  deleteEntity: changing((state, { EntityIds }, { document }) => {
    const named = (EntityIds as string[]).map(id => entityId(document, id));
    return { ...state, removed: new Set([...state.removed, ...named]) };
  }),
  renameEntity: changing((state, { EntityId, Name }, { document }) => {
    const names = new Map(state.names).set(entityId(document, EntityId), Name);
    return { ...state, names };
  }, 'attribute'),
  setEntityColor: changing((state, { EntityId, ColorVal, Opacity, IsDefault }, { document }) => {
    const look: Plain<'AttributeData'> = IsDefault ? {} : { Color: ColorVal, Opacity: String(Opacity) };
    return { ...state, looks: new Map(state.looks).set(entityId(document, EntityId), look) };
  }, 'attribute'),
};

const commands: Record<string, Command> = {
  ...history,
  ...features,
  ...entities,
  ...sketchCommands,
  ...datumCommands,
  ...moveFaceCommands,
  ...variableCommands,
  ...queries,
};

/** Carries out a user's list on a part and answers it as a whole. A refused command leaves the part as it was. */
export function runOnPart(document: PartDocument, list: readonly KernelCommand[], user = ''): PlainMessage {
  document.history.user = user;
  const deed = list[0]?.FeatureUUID ?? '';
  const run: Run = { document, name: '', state: document.state, mode: 'attribute', deed };
  return answerOf(() => {
    for (const entry of list) {
      const command = commands[entry.Type];
      if (!command) throw new Refusal(`未知命令 ${entry.Type}`);
      run.name = entry.Type;
      command(run, parametersOf(entry));
    }
    if (run.answer && run.state === document.state) {
      run.answer.SketchWorkState ??= document.state.open !== undefined;
      return run.answer;
    }
    const change = document.change(run.state, run.mode, run);
    return run.answer ?? change;
  });
}
