// Not called yet: for a panel that writes what the user has measured below the note of a part.
import { scene } from '../../scene/currentScene.ts';
import type { EntityId } from '../../scene/types.ts';
import { DimensionElement } from '../annotations/DimensionElement.ts';
import { assemblyManager } from './assemblyManager.ts';
import { renderGroupController } from './renderGroupController.ts';

/** Adds a line to a note of a part, at all its instances. */
export function parseAssemblyReplenishLabel(line: {
  protoId: string;
  pmiId: EntityId;
  content: string;
}): void {
  const proto = assemblyManager.getProto(line.protoId);
  const [id] = proto?.entityList.find(entity => entity.id === line.pmiId)?.elementList ?? [];
  const note = id === undefined ? undefined : proto?.getElement(id);
  if (!(note instanceof DimensionElement)) return;
  note.parseText(line.content);
  for (const details of renderGroupController.shownDetails)
    if (details.instanceRef.protoRef === proto) details.place();
  scene?.render();
}
