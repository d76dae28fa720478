// Questions to an assembly and previews of what a command would do. They change nothing.
import type { Parameters } from '../command.ts';
import { attributeOf, massOf, measured } from '../queries.ts';
import type { Plain, PlainMessage } from '../records.ts';
import type { AssemblyDocument } from './AssemblyDocument.ts';
import { changing } from './changing.ts';
import { assemblyChanges } from './messages.ts';

type Question = (document: AssemblyDocument, parameters: Parameters) => PlainMessage;

const preview = (Data: PlainMessage['Data']): PlainMessage => ({ EntityType: 2, Mode: 'preview', Data });

export const asking: Record<string, Question> = {
  previewInsertInstance: ({ state, contents }, parameters) => {
    const after = changing.insertInstance?.[1](state, parameters, contents) ?? state;
    return preview(assemblyChanges(state, after, contents));
  },
  /** Where the moving instance would go. */
  previewSingleMating: (_, { MIns: key, Matrix: value }) => ({
    ...preview({ kind: 'SerializePreviewData', TransformData: [{ TransformInstance: [{ key, value }] }] }),
    Status: 0,
  }),
  /** The way of an instance; it ends at the last place. */
  previewMoveInstance: (_, { InstanceId: key, Matrices }) =>
    preview({
      kind: 'SerializePreviewData',
      AnimationData: [{ AnimationInstance: [{ key, value: Matrices.map((mat: number[]) => ({ mat })) }] }],
    }),
  /** While its place is chosen anew, the instance is hidden. */
  initInsertInstance: (_, { InstanceId }) => ({
    EntityType: 2,
    Mode: 'init',
    Data: { kind: 'InitCmdData', InitData: { UndoData: [Number(InstanceId)] } },
  }),

  getMeasureInfo: (document, { GeomIds, InstanceIds }) => {
    const ids: number[] = GeomIds;
    return measured(
      ids.flatMap((id, i): Plain<'ElementData'>[] => [document.element(id, InstanceIds[i]) ?? []].flat()),
    );
  },
  queryAttribute: (document, { Id, InstanceId }) => attributeOf(document.element(Id, InstanceId)),
  QueryMassProperties: (document, { InstanceIds, IncludeHide }) => {
    // Each id stands in single quotes.
    const ids = (InstanceIds as (string | null)[]).flatMap(id => (id === null ? [] : id.replaceAll("'", '')));
    return { Status: 0, Data: massOf(document.faces(ids, Boolean(IncludeHide))) };
  },
};
