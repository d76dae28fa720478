import type { Object3D } from 'three';
import type { Element } from '../../scene/registry/Element.ts';
import type { ElementId } from '../../scene/types.ts';
import type { Instance } from './Instance.ts';
import { instancePick } from './instancePick.ts';
import type { MateFeature } from './MateFeature.ts';
import type { Proto } from './Proto.ts';
import { renderGroupController } from './renderGroupController.ts';

/** The open assembly: its parts, their instances, which instance sits in which, and the mates. */
export class AssemblyManager {
  private readonly instanceMap = new Map<string, Instance>();
  private readonly protoMap = new Map<string, Proto>();
  private readonly mateMap = new Map<string, MateFeature>();
  /** The top-level instances; null while no assembly is open. */
  instanceTree: Instance[] | null = null;
  /** The mate that a command edits. */
  mateFeatureInEdit: MateFeature | null = null;

  /** All instances, also those inside of others, in the order in which they came. */
  get instances(): readonly Instance[] {
    return [...this.instanceMap.values()];
  }

  get protos(): readonly Proto[] {
    return [...this.protoMap.values()];
  }

  /** In the order of their features. */
  get mateFeatures(): readonly MateFeature[] {
    return [...this.mateMap.values()].sort((a, b) => a.id - b.id || a.mateIndex - b.mateIndex);
  }

  get instanceObj3dList(): readonly Object3D[] {
    return this.instanceMap.size > 0 ? [instancePick, ...renderGroupController.shownDetails] : [];
  }

  getInstance(id: string): Instance | undefined {
    return this.instanceMap.get(id);
  }

  getProto(id: string): Proto | undefined {
    return this.protoMap.get(id);
  }

  /** The outermost instance that it sits in, or the instance itself. */
  getTopInstance(id: string): Instance | undefined {
    let top = this.instanceMap.get(id);
    while (top?.parent) top = top.parent;
    return top;
  }

  getElement(id: ElementId, instanceId: string): Element | undefined {
    return this.instanceMap.get(instanceId)?.protoRef?.getElement(id);
  }

  // ------------------------------------------- not called yet: for commands that mate or replace instances

  isSameTopInstance(id: string, otherId: string): boolean {
    const top = this.getTopInstance(id);
    return top !== undefined && top === this.getTopInstance(otherId);
  }

  getInstancesByProto(protoId: string): Instance[] {
    return this.instances.filter(({ protoRef }) => protoRef?.id === protoId);
  }

  /** Something in it is held, or holds something else. */
  isInstanceInMate({ id }: Instance): boolean {
    return this.mateFeatures.some(({ moveInstance, refInstance }) =>
      [moveInstance, refInstance].some(held => this.getTopInstance(held)?.id === id),
    );
  }

  // -------------------------------------------------------------- what messages change; `update` follows

  /** Replaces a part of the same id. */
  addProto(proto: Proto): void {
    this.deleteProto(proto.id);
    this.protoMap.set(proto.id, proto);
  }

  deleteProto(id: string): void {
    this.protoMap.get(id)?.dispose();
    this.protoMap.delete(id);
  }

  /** Does nothing if the id is taken. */
  addInstance(instance: Instance): void {
    if (!this.instanceMap.has(instance.id)) this.instanceMap.set(instance.id, instance);
  }

  /** Puts an instance into another or, without one, at the top. */
  placeInstance(instance: Instance, parentId: string): void {
    if (parentId) this.instanceMap.get(parentId)?.adopt(instance);
    else {
      this.instanceTree ??= [];
      this.instanceTree.push(instance);
    }
  }

  /** Puts instances with the same parent into the order that the kernel has given them. */
  sortSiblings(parent: Instance | null): void {
    (parent?.children ?? this.instanceTree)?.sort((a, b) => Number(a.id) - Number(b.id));
  }

  /** Deletes an instance with everything in it. */
  deleteInstance(id: string): void {
    const instance = this.instanceMap.get(id);
    if (!instance) return;
    const siblings = instance.parent?.children ?? this.instanceTree ?? [];
    if (siblings.includes(instance)) siblings.splice(siblings.indexOf(instance), 1);
    for (const gone of instance.subtree()) {
      this.instanceMap.delete(gone.id);
      gone.dispose();
    }
  }

  /** Replaces the mate of the same feature and number. */
  setMateFeature(mate: MateFeature): void {
    this.mateMap.set(keyOf(mate), mate);
  }

  /** Does nothing for an unknown mate. */
  modifyMateFeature(mate: MateFeature): void {
    if (this.mateMap.has(keyOf(mate))) this.setMateFeature(mate);
  }

  deleteMateFeature(mate: MateFeature): void {
    this.mateMap.delete(keyOf(mate));
  }

  /** Ties parts and instances together and places them. The picture follows. */
  update(): void {
    const placing = new Map(this.protos.map(proto => [proto, [] as Instance[]]));
    for (const instance of this.instanceMap.values()) {
      const proto = instance.hasPart ? this.protoMap.get(instance.protoId) : undefined;
      instance.protoRef = proto ?? null;
      if (proto) placing.get(proto)?.push(instance);
      if (!instance.parent) instance.updateMatrixWorld();
    }
    instancePick.show(this.instances);
    renderGroupController.updateRenderUnits(placing);
  }

  /** Puts back what the previews of mates and moves have moved. */
  disposePreviewMateInstance(): void {
    for (const instance of this.instanceMap.values()) {
      if (instance.matrix === instance.originMatrix) continue;
      instance.setMatrix(instance.originMatrix);
      renderGroupController.modifyInstance(instance);
    }
  }

  dispose(): void {
    for (const instance of this.instanceMap.values()) instance.dispose();
    for (const proto of this.protoMap.values()) proto.dispose();
    this.instanceMap.clear();
    this.protoMap.clear();
    this.mateMap.clear();
    this.instanceTree = null;
    this.mateFeatureInEdit = null;
    renderGroupController.dispose();
  }
}

const keyOf = ({ id, mateIndex }: MateFeature) => `${id}/${mateIndex}`;

export const assemblyManager = new AssemblyManager();
