// The commands that the kernel carries out on assemblies.
import type { AssemblyDocument, Instances } from './AssemblyDocument.ts';
import { type KernelCommand, type Parameters, parametersOf, Refusal, refused } from './command.ts';
import { attributeOf, massOf, measured } from './queries.ts';
import type { Plain, PlainMessage } from './records.ts';
import { frameOf } from './vector.ts';

type Change = (instances: Instances, parameters: Parameters) => Instances;
type Question = (document: AssemblyDocument, parameters: Parameters) => PlainMessage;

/** Each with the operation that its reply names. */
const changes: Record<string, [mode: string, change: Change]> = {
  setEntityVisible: [
    'attribute',
    (instances, { EntityIds, IsVisible, IsAll, IsExcept }) =>
      instances.map(instance => {
        const named = EntityIds.includes(`instance${instance.id}`);
        return IsAll || named !== Boolean(IsExcept) ? { ...instance, hidden: !IsVisible } : instance;
      }),
  ],
  insertInstance: [
    'create',
    (instances, { ProtoId, Name, Parent, Matrix }) => {
      const id = String(Math.max(...instances.map(instance => Number(instance.id))) + 1);
      return [...instances, { id, name: Name, proto: ProtoId, parent: Parent, frame: frameOf(Matrix) }];
    },
  ],
  moveInstance: [
    'edit',
    (instances, { InstanceId, Matrix }) =>
      instances.map(instance =>
        instance.id === InstanceId ? { ...instance, frame: frameOf(Matrix) } : instance,
      ),
  ],
  deleteInstance: [
    'deleteEntity',
    (instances, { InstanceId }) =>
      instances.filter(({ id, parent }) => id !== InstanceId && parent !== InstanceId),
  ],
};

const questions: Record<string, Question> = {
  previewMoveInstance: (_, { InstanceId, Matrix }) => ({
    EntityType: 2,
    Mode: 'preview',
    Data: {
      kind: 'SerializePreviewData',
      TransformData: [{ TransformInstance: [{ key: InstanceId, value: Matrix }] }],
    },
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

export function runOnAssembly(document: AssemblyDocument, list: readonly KernelCommand[]): PlainMessage {
  return refused(() => {
    const before = document.instances;
    const { history } = document;
    let [next, mode] = [before, 'attribute'];
    for (const entry of list) {
      const question = questions[entry.Type];
      if (question) return question(document, parametersOf(entry));
      if (entry.Type === 'undo' || entry.Type === 'redo') {
        if (!history[entry.Type]()) throw new Refusal('没有可撤销或重做的操作');
        return document.changesSince(before, entry.Type);
      }
      const change = changes[entry.Type];
      if (!change) throw new Refusal(`未知命令 ${entry.Type}`);
      [mode, next] = [change[0], change[1](next, parametersOf(entry))];
    }
    history.go(next);
    return document.changesSince(before, mode);
  });
}
