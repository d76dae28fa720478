// While the user chooses a new place for an instance, it is hidden and missing in the tree.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from './assemblyManager.ts';
import type { Instance } from './Instance.ts';
import { instanceTreeView } from './instanceTreeView.ts';
import { renderGroupController } from './renderGroupController.ts';

export function parseAssemblyInitParameter(parameters: Node<'InitCmdData'>): void {
  const ids = ModelDataReader.getUndoDataArray(ModelDataReader.getInitData(parameters)) ?? [];
  redefine(
    [...ids].flatMap(id => assemblyManager.getInstance(String(id)) ?? []),
    true,
  );
}

/** To be called when the edit ends. */
export function activeRedefineTempHideInstances(): void {
  redefine(
    assemblyManager.instances.filter(({ isRedefined }) => isRedefined),
    false,
  );
}

function redefine(instances: readonly Instance[], flag: boolean): void {
  if (instances.length === 0) return;
  for (const instance of instances) {
    instance.isRedefined = flag;
    renderGroupController.modifyInstance(instance);
  }
  instanceTreeView.generateTreeView();
}
