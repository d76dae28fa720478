import { scene } from '../../scene/currentScene.ts';
import { atEndOfStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { modelChanged } from '../../scene/sceneEffects.ts';
import type { Instance } from './Instance.ts';
import { IsolatedCopy } from './IsolatedCopy.ts';
import { instancePick } from './instancePick.ts';
import { takeAnnotationsAlong } from './ownAnnotations.ts';
import { detailsOf, detailsShownBy, PartDetails } from './PartDetails.ts';
import type { Proto } from './Proto.ts';
import { RenderUnit } from './RenderUnit.ts';
import { viewOptions } from './viewOptions.ts';

/** Keeps the picture in step with the instances. Many changes `inOneStep` are drawn once. */
export class RenderGroupController {
  private instances: ReadonlyMap<Proto, readonly Instance[]> = new Map();
  private readonly units = new Map<Proto, RenderUnit>();
  /** The copies of instances that are drawn apart. A hidden instance has none. */
  private readonly copies = new Map<Instance, IsolatedCopy | undefined>();
  private readonly details = new Map<Instance, PartDetails>();
  private readonly changedProtos = new Set<Proto>();
  private readonly changedInstances = new Set<Instance>();

  /** The shown details of parts, which taps can reach. */
  get shownDetails(): readonly PartDetails[] {
    return [...this.details.values()];
  }

  /**
   * To be called after an instance was moved, shown, hidden or isolated, or shows more or less of its part. What sits in it
   * follows.
   */
  modifyInstance(instance: Instance): void {
    this.changedInstances.add((instance.parent ?? instance).isolatedRoot);
    for (const changed of instance.subtree()) {
      this.changedInstances.add(changed);
      if (changed.protoRef) this.changedProtos.add(changed.protoRef);
    }
    atEndOfStep(this.draw);
  }

  /** Draws all parts anew, after some have come, gone or changed. */
  updateRenderUnits(instances: ReadonlyMap<Proto, readonly Instance[]>): void {
    this.instances = instances;
    for (const proto of [...this.units.keys(), ...instances.keys()]) this.changedProtos.add(proto);
    for (const instance of [...this.copies.keys(), ...this.details.keys()])
      this.changedInstances.add(instance);
    for (const [proto, placed] of instances)
      if (viewOptions.some(option => detailsOf(proto, option).length > 0))
        for (const instance of placed) this.changedInstances.add(instance);
    atEndOfStep(this.draw);
  }

  dispose(): void {
    for (const unit of this.units.values()) unit.dispose();
    for (const copy of this.copies.values()) copy?.dispose();
    for (const details of this.details.values()) details.dispose();
    this.instances = new Map();
    this.units.clear();
    this.copies.clear();
    this.details.clear();
    this.changedProtos.clear();
    this.changedInstances.clear();
    instancePick.show([]);
  }

  private readonly draw = () => {
    for (const proto of this.changedProtos) this.drawProto(proto);
    for (const instance of this.changedInstances) {
      this.drawIsolated(instance);
      this.drawDetails(instance);
    }
    takeAnnotationsAlong();
    this.changedProtos.clear();
    this.changedInstances.clear();
    instancePick.forget();
    selectionManager.followInstances();
    viewEffectManager.followInstances();
    modelChanged();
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
    if (!instance.isIsolated || instance.isolatedRoot !== instance) return;
    const copy = instance.visible ? new IsolatedCopy(instance) : undefined;
    this.copies.set(instance, copy);
    if (!copy) return;
    instance.copyObj = copy;
    scene?.entityGroup.add(copy);
  }

  private drawDetails(instance: Instance): void {
    const shown = this.details.get(instance);
    if (shown?.isUpToDate) {
      shown.place();
      return;
    }
    shown?.dispose();
    this.details.delete(instance);
    const entities = detailsShownBy(instance);
    if (entities.length === 0) return;
    const details = new PartDetails(instance, entities);
    this.details.set(instance, details);
    scene?.entityGroup.add(details);
  }
}

export const renderGroupController = new RenderGroupController();
