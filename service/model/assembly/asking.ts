// Questions to an assembly and previews of what a command would do. They change nothing.
import type { Parameters } from '../commands/command.ts';
import { measured, named, topoIdIn } from '../commands/queries.ts';
import { massesOf, placed, together } from '../measuring/mass.ts';
import { attributeIn, measurableIn } from '../measuring/measurableIn.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { PlainMessage } from '../messages/records.ts';
import type { AssemblyDocument } from './AssemblyDocument.ts';
import { changing } from './changing.ts';
import { assemblyChanges } from './messages.ts';
import { InstanceTree } from './state.ts';

/**
 * A question gets the document itself, so it answers from the last state that was taken, not from
 * one that the same list of commands is still building.
 */
type Question = (document: AssemblyDocument, parameters: Parameters) => PlainMessage;

const preview = (Data: PlainMessage['Data']): PlainMessage => ({
  EntityType: EntityKind.ASSEMBLY,
  Mode: 'preview',
  Data,
});

export const asking: Record<string, Question> = {
  // Runs the very change that the insertValue command would run, but never hands the result to
  // `document.change`, so the history stays as it is. From the same state, the new instance gets
  // the same id here as in the real insertion.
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
    EntityType: EntityKind.ASSEMBLY,
    Mode: 'init',
    Data: { kind: 'InitCmdData', InitData: { UndoData: [Number(InstanceId)] } },
  }),

  /** Names the instance in front of the piece of its part. */
  getTopoIdFromId: (document, { Id, InstanceId }) => {
    const piece = topoIdIn(document.twice(InstanceId).drawn, Id);
    // A piece that isn't found passes on as undefined, without a made-up name.
    return named(piece && { TopoId: `${InstanceId}/${piece.TopoId}` });
  },
  getIdFromTopoId2: (document, { TopoId }) => {
    // Reverses `getTopoIdFromId`. Only the first slash divides, as the rest may hold slashes too:
    // '14/a/b' gives instance '14' and the piece 'a/b'.
    const [InstanceId = '', ...rest] = String(TopoId).split('/');
    const { elements, entities } = document.twice(InstanceId).drawn;
    // Elements are searched before entities, so an element wins if both have the same name.
    const found = [...elements.values(), ...entities.values()].find(({ TID }) => TID === rest.join('/'));
    return named(found && { Id: found.ID, InstanceId });
  },

  getMeasureInfo: (document, { GeomIds, InstanceIds }) => {
    const tree = new InstanceTree(document.state);
    return measured(
      GeomIds.map((id: number, place: number) => {
        // Ids and instances are paired by position. A missing instance becomes '', which `twice`
        // reads as the assembly's own content and `world` leaves at the origin frame.
        const instance: string = InstanceIds[place] ?? '';
        return measurableIn(document.twice(instance), id, tree.world(instance));
      }),
    );
  },
  queryAttribute: (document, { Id, InstanceId }) => attributeIn(document.twice(InstanceId).drawn, Id),
  QueryMassProperties: (document, { InstanceIds, IncludeHide }) => {
    const { state } = document;
    const tree = new InstanceTree(state);
    // Each id stands in single quotes.
    const ids = (InstanceIds as (string | null)[]).flatMap(id => (id === null ? [] : id.replaceAll("'", '')));
    // With no ids left, the whole assembly is meant. `within` filters the list of instances, so
    // one that is named and also sits in another named one is weighed once.
    const asked = ids.length > 0 ? tree.within(ids) : state.instances;
    // An instance without a part adds nothing itself; what it holds is in the list on its own
    // account. Asking for hidden instances doesn't bring in unloaded ones.
    const weighed = asked.filter(
      ({ id, proto, unloaded }) => proto && !unloaded && (IncludeHide || tree.isShown(id)),
    );
    // Masses are found in the coordinates of the part, so each must be placed in the world before
    // they can be added up.
    const masses = weighed.flatMap(({ id }) =>
      massesOf(document.twice(id), [], false).map(mass => placed(mass, tree.world(id))),
    );
    return { Status: 0, Data: together(masses) };
  },
};
