// What a followed user has hidden inside of sub-assemblies. The document doesn't keep that, so it travels with his view.
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';

/** The ids of hidden instances, without those inside of a hidden one. */
export const readHidden = (): string[] =>
  assemblyManager.instances.filter(({ parent, visible }) => parent?.visible && !visible).map(({ id }) => id);

export function showHidden(ids: readonly string[]): void {
  const hidden = new Set(ids);
  let isChanged = false;
  inOneStep(() => {
    for (const top of assemblyManager.instanceTree ?? [])
      for (const instance of top.subtree()) {
        if (!instance.parent?.visible || instance.visible !== hidden.has(instance.id)) continue;
        instance.setVisible(!instance.visible);
        renderGroupController.modifyInstance(instance);
        isChanged = true;
      }
  });
  if (isChanged) instanceTreeView.generateTreeView();
}
