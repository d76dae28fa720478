import { atEndOfStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { scene } from '../../scene/sceneAccess.ts';
import { modelChanged } from '../../scene/sceneEffects.ts';
import type { Instance } from './Instance.ts';
import { IsolatedCopy } from './IsolatedCopy.ts';
import { instancePick } from './instancePick.ts';
import type { Proto } from './Proto.ts';
import { RenderUnit } from './RenderUnit.ts';

/** Keeps the picture in step with the instances. Many changes `inOneStep` are drawn once. */
export class RenderGroupController {
  private instances: ReadonlyMap<Proto, readonly Instance[]> = new Map();
  private readonly units = new Map<Proto, RenderUnit>();
  /** Those that are drawn apart; nothing for a hidden one. */
  private readonly copies = new Map<Instance, IsolatedCopy | undefined>();
  private readonly changedProtos = new Set<Proto>();
  private readonly changedInstances = new Set<Instance>();

  /** To be called after an instance was moved, shown, hidden or isolated. What sits in it follows. */
  modifyInstance(instance: Instance): void {
    this.changedInstances.add(isolatedRoot(instance));
    for (const changed of instance.subtree()) {
      this.changedInstances.add(changed);
      if (changed.protoRef) this.changedProtos.add(changed.protoRef);
    }
    atEndOfStep(this.draw);
  }

  /** Takes all parts with the instances that place them, after some have come, gone or changed. */
  updateRenderUnits(instances: ReadonlyMap<Proto, readonly Instance[]>): void {
    this.instances = instances;
    for (const proto of [...this.units.keys(), ...instances.keys()]) this.changedProtos.add(proto);
    for (const instance of this.copies.keys()) this.changedInstances.add(instance);
    atEndOfStep(this.draw);
  }

  dispose(): void {
    for (const unit of this.units.values()) unit.dispose();
    for (const copy of this.copies.values()) copy?.dispose();
    this.instances = new Map();
    this.units.clear();
    this.copies.clear();
    this.changedProtos.clear();
    this.changedInstances.clear();
    instancePick.show([]);
  }

  private readonly draw = () => {
    for (const proto of this.changedProtos) this.drawProto(proto);
    for (const instance of this.changedInstances) this.drawIsolated(instance);
    this.changedProtos.clear();
    this.changedInstances.clear();
    instancePick.forget();
    selectionManager.followInstances();
    viewEffectManager.followInstances();
    atEndOfStep(modelChanged);
  };

  private drawProto(proto: Proto): void {
    const instances = this.instances.get(proto) ?? [];
    const drawn = instances.filter(instance => instance.visible && !instance.isIsolated);
    if (drawn.length === 0) {
      this.units.get(proto)?.dispose();
      this.units.delete(proto);
      return;
    }
    const unit = this.units.get(proto) ?? new RenderUnit(proto);
    this.units.set(proto, unit);
    unit.show(drawn);
  }

  private drawIsolated(instance: Instance): void {
    this.copies.get(instance)?.dispose();
    this.copies.delete(instance);
    instance.copyObj = null;
    if (!instance.isIsolated || isolatedRoot(instance) !== instance) return;
    const copy = instance.visible ? new IsolatedCopy(instance) : undefined;
    this.copies.set(instance, copy);
    if (!copy) return;
    instance.copyObj = copy;
    scene?.entityGroup.add(copy);
  }
}

/** The outermost of those that are isolated together: its copy shows them all. */
function isolatedRoot(instance: Instance): Instance {
  return instance.parent?.isIsolated ? isolatedRoot(instance.parent) : instance;
}

export const renderGroupController = new RenderGroupController();
