import { modelServices } from '../../scene/modelServices.ts';
import { mbdManager } from '../annotations/mbdManager.ts';

/** Annotations of the assembly that refer to a single instance move with it and are hidden with it. */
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
