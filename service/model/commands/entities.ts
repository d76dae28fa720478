// What users do with the entities of a part: its bodies, sketches and datums.
import type { Plain } from '../messages/records.ts';
import { type Command, changing, Refusal, type Run } from './command.ts';

/** Clients name a body by its topology id. */
function entityId({ content }: Run['document'], topologyId: string): number {
  for (const [id, { TID }] of content.entities) if (TID === topologyId) return id;
  throw new Refusal('实体不存在');
}

export const entityCommands: Record<string, Command> = {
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
