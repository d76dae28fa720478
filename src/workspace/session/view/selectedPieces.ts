// What is selected, in words that others understand: ids belong to one device's model, so the kernel puts them into the
// text that names the same piece everywhere, and back.
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';

type Piece = readonly [id: ElementId, instanceId: string];

export const selectedPieces = (): Piece[] => [
  ...selectionManager.selectedElements.map(({ id }) => [id, ''] as const),
  ...selectionManager.selectedInstanceElements.map(
    ({ element, instance }) => [element.id, instance.id] as const,
  ),
];

/** Nothing when the kernel doesn't know the piece, or nobody wants to know any more. */
export async function topoIdOf([id, instanceId]: Piece, isWanted?: () => boolean): Promise<string> {
  const { reply } = await kernel.ask('aside', [KernelCommands.getTopoIdFromId(id, instanceId)], isWanted);
  return ModelDataReader.getIdDataValue(reply)?.TopoId ?? '';
}

/** With `keep` it is added to what is selected. An empty text stands for nothing. Tells whether the model has it. */
export async function selectPiece(topoId: string, keep: boolean): Promise<boolean> {
  if (!topoId) return select(undefined, false);
  const { reply } = await kernel.ask('aside', [KernelCommands.getIdFromTopoId2(topoId)]);
  return reply !== undefined && select(ModelDataReader.getIdDataValue(reply), keep);
}

function select({ Id, InstanceId }: { Id?: number; InstanceId?: string } = {}, keep: boolean): boolean {
  if (!keep) selectionManager.clearSelections();
  const instance = assemblyManager.getInstance(InstanceId ?? '');
  const element = instance?.protoRef?.getElement(Id ?? '') ?? elementManager.getElement(Id ?? '');
  if (element && instance) selectionManager.addSelectInstanceElement(element, instance, null);
  else selectionManager.addSelectElement(element, true);
  scene?.render();
  return element !== undefined;
}
