// What a followed user has hidden inside of sub-assemblies. The document doesn't keep that, so it travels with his view.
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';

/** The ids of instances that are hidden themselves, also inside of a sub-assembly that is hidden as a whole. */
export const readHidden = (): string[] =>
  assemblyManager.instances.filter(({ parent, isShown }) => parent && !isShown).map(({ id }) => id);

export function showHidden(ids: readonly string[]): void {
  const hidden = new Set(ids);
  let isChanged = false;
  inOneStep(() => {
    for (const top of assemblyManager.instanceTree ?? [])
      for (const instance of top.subtree()) {
        if (!instance.parent || instance.isShown !== hidden.has(instance.id)) continue;
        instance.setVisible(!instance.isShown);
        renderGroupController.modifyInstance(instance);
        isChanged = true;
      }
  });
  if (isChanged) instanceTreeView.generateTreeView();
}
