import { modelServices } from '../../scene/modelServices.ts';
import { mbdManager } from '../annotations/mbdManager.ts';

/** What the assembly itself says of one instance alone is hidden with it, and moves along. */
export function takeAnnotationsAlong(): void {
  for (const { instanceId, drawing, entityRef } of mbdManager.annotations) {
    const instance = instanceId && modelServices.assemblyManager.getInstance(instanceId);
    const holder = drawing?.parent;
    if (!instance || !holder) continue;
    holder.visible = instance.visible && entityRef?.visible !== false;
    instance.applyTransform(holder, true);
    drawing.update();
  }
}
