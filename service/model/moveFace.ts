// The commands that move faces.
import { type Command, changing, Refusal } from './command.ts';
import { moveFaces } from './movedFaces.ts';
import { changeFeature, withFeature } from './state.ts';

export const moveFaceCommands: Record<string, Command> = {
  previewMoveFace: (run, { MoveFaces: faces, TransformMatrix: matrix }) => {
    const moved = moveFaces(run.document.content.elements, { faces, matrix });
    const D = [...moved.values()]
      .flatMap(element => element.D ?? [])
      .filter(({ T: kind }) => kind !== 'p')
      .map(({ T, V, I, N, TE }) => ({ T, V, I, N, TE }));
    run.answer = {
      EntityType: 4,
      Mode: 'preview',
      Status: moved.size > 0 ? 0 : 1,
      Data: { kind: 'SerializePreviewData', PreviewData: [{ T: 4, D }] },
    };
  },
  createMoveFace: changing((state, { MoveFaces: faces, TransformMatrix: matrix }, run) => {
    if (!faces.some((id: number) => run.document.content.elements.has(id))) throw new Refusal('请选择面');
    const count = state.features.filter(({ type }) => type === 'MoveFace').length + 1;
    run.feature = `moveFace${run.document.nextId()}`;
    return withFeature(state, {
      key: run.feature,
      type: 'MoveFace',
      name: `移动面${count}`,
      move: { faces, matrix },
    });
  }, 'create'),
  editMoveFace: changing((state, { Hid, MoveFaces: faces, TransformMatrix: matrix }, run) => {
    run.feature = state.features.find(({ id }) => id === Hid)?.key ?? '';
    return changeFeature(state, Hid, { move: { faces, matrix } });
  }, 'edit'),
};
