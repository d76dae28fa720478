// What the followed user has selected. Ids of elements belong to one device's model, so the kernel puts them into
// the text that names the same piece everywhere, and back.
import { newestOnly } from '../../../common/newestOnly.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';

/** A box drawn over a large model selects thousands of pieces: followers see the first ones. */
const most = 50;

const begin = newestOnly();

/** `tell` sends one piece; with `keep` it adds to those before it. An empty text is the end of a selection. */
export function readPicks(tell: (topoId: string, keep: boolean) => void): void {
  const isNewest = begin();
  const { selectedElements, selectedInstanceElements } = selectionManager;
  const picks: (readonly [id: ElementId, instanceId: string])[] = [
    ...selectedElements.map(({ id }) => [id, ''] as const),
    ...selectedInstanceElements.map(({ element, instance }) => [element.id, instance.id] as const),
  ];
  if (picks.length === 0) tell('', false);
  let keep = false;
  for (const [id, instanceId] of picks.slice(0, most))
    kernel.ask('aside', [KernelCommands.getTopoIdFromId(id, instanceId)], isNewest).then(({ reply }) => {
      const { TopoId } = ModelDataReader.getIdDataValue(reply) ?? {};
      if (!TopoId) return;
      tell(TopoId, keep);
      keep = true;
    });
}

export async function showPick(topoId: string, keep: boolean): Promise<void> {
  if (!topoId) return select(undefined, false);
  const { reply } = await kernel.ask('aside', [KernelCommands.getIdFromTopoId2(topoId)]);
  if (reply) select(ModelDataReader.getIdDataValue(reply), keep);
}

function select({ Id, InstanceId }: { Id?: number; InstanceId?: string } = {}, keep: boolean): void {
  if (!keep) selectionManager.clearSelections();
  const instance = assemblyManager.getInstance(InstanceId ?? '');
  const element = instance?.protoRef?.getElement(Id ?? '') ?? elementManager.getElement(Id ?? '');
  if (element && instance) selectionManager.addSelectInstanceElement(element, instance, null);
  else selectionManager.addSelectElement(element, true);
  scene?.render();
}
