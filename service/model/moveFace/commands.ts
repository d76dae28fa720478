// The commands that move faces.
import { type Command, changing, type Parameters, Refusal, type Run } from '../commands/command.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Content } from '../state/content.ts';
import { changeFeature, type Move, type State, withFeature } from '../state/state.ts';
import { moveFaces } from './moveFaces.ts';

/** The part as it was before the feature. For a new feature that is the present part. */
function foundBy({ document, state }: Run, id: number) {
  const place = state.features.findIndex(feature => feature.id === id);
  return place < 0 ? document.content : document.contentOf({ ...state, bar: place });
}

function madeBy(state: State, id: number): Move {
  const feature = state.features.find(known => known.id === id);
  if (!feature?.move) throw new Refusal('特征不存在');
  return feature.move;
}

function moveOf({ MoveFaces: faces, TransformMatrix: matrix }: Parameters, part: Content): Move {
  if (!faces.some((id: number) => part.elements.has(id))) throw new Refusal('请选择面');
  return { faces, matrix };
}

/** The state, if the feature can be made in it. */
function tried(run: Run, state: State, id: number): State {
  const reason = run.document.contentOf(state).failures.get(id);
  if (reason) throw new Refusal(reason);
  return state;
}

export const moveFaceCommands: Record<string, Command> = {
  previewMoveFace: (run, parameters) => {
    const part = foundBy(run, parameters.Hid);
    const changed = moveFaces(part, moveOf(parameters, part));
    if (typeof changed === 'string') throw new Refusal(changed);
    const D = [...changed.values()]
      .flatMap(element => element.D ?? [])
      .filter(({ T }) => T !== 'p')
      .map(({ T, V, I, N, TE }) => ({ T, V, I, N, TE }));
    run.answer = {
      EntityType: EntityKind.SOLID,
      Mode: 'preview',
      Status: 0,
      Data: { kind: 'SerializePreviewData', PreviewData: [{ T: EntityKind.SOLID, D }] },
    };
  },
  createMoveFace: changing((state, parameters, run) => {
    const count = state.features.filter(({ type }) => type === 'MoveFace').length + 1;
    const key = `moveFace${run.document.nextId()}`;
    const move = moveOf(parameters, run.document.content);
    const id = run.document.nextId();
    const feature = { id, key, type: 'MoveFace', name: `移动面${count}`, move };
    return tried(run, withFeature(state, feature), id);
  }, 'create'),
  editMoveFace: changing((state, parameters, run) => {
    const move = { ...madeBy(state, parameters.Hid), ...moveOf(parameters, foundBy(run, parameters.Hid)) };
    return tried(run, changeFeature(state, parameters.Hid, { move }), parameters.Hid);
  }, 'edit'),

  /** While the feature is edited, the bodies show as they were before it. */
  initMoveFace: (run, { Hid }) => {
    const move = madeBy(run.state, Hid);
    const found = foundBy(run, Hid);
    const bodies = [...found.entities.values()].filter(({ TopoData }) =>
      TopoData?.Faces?.some(({ ID = 0 }) => move.faces.includes(ID)),
    );
    const pieces = bodies.flatMap(({ TopoData: { Faces = [], Edges = [], Vertices = [] } = {} }) =>
      [...Faces, ...Edges, ...Vertices].flatMap(({ ID = 0 }) => found.elements.get(ID) ?? []),
    );
    run.answer = {
      EntityType: EntityKind.PART,
      Mode: 'init',
      Status: 0,
      Data: {
        kind: 'InitCmdData',
        FeatureId: Hid,
        ParamData: { MoveFaces: move.faces, TransformMatrix: move.matrix },
        InitData: {
          UndoData: bodies.map(({ ID = 0 }) => ID),
          RedoData: { kind: 'IncrementalData', AddElements: pieces, AddEntities: bodies },
        },
      },
    };
  },
};
