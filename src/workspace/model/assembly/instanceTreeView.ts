import { LiveState } from '../../../common/LiveState.ts';
import type { FeatureId } from '../../scene/types.ts';
import { assemblyManager } from './assemblyManager.ts';
import type { Instance } from './Instance.ts';
import type { MateFeature } from './MateFeature.ts';

/** The row of an instance. Panels change the instance and call `generateTreeView`. */
export interface InstanceViewInfo {
  readonly id: string;
  readonly index: string;
  readonly name: string;
  readonly status: string;
  readonly visible: boolean;
  readonly transparent: boolean;
  readonly fix: boolean;
  readonly selected: boolean;
  readonly featureId: FeatureId;
  /** 0 when it, or something in it, can't be placed. */
  readonly IsValid: number;
  readonly children: readonly InstanceViewInfo[];
}

export interface MateViewInfo extends MateFeature {
  readonly moveInstanceName: string;
  readonly refInstanceName: string;
}

const atStart = {
  instanceTree: [] as readonly InstanceViewInfo[],
  mateFeatures: [] as readonly MateViewInfo[],
  /** The instances whose children are shown. */
  expanded: new Set() as ReadonlySet<string>,
};

/** The rows of the assembly's tree, as its panel shows them. */
export class InstanceTreeView extends LiveState<typeof atStart> {
  private rows = new Map<string, InstanceViewInfo>();

  constructor() {
    super(atStart);
  }

  /** Reads the instances and mates anew. */
  generateTreeView(): void {
    this.rows = new Map();
    this.set({
      instanceTree: this.rowsOf(assemblyManager.instanceTree ?? []),
      mateFeatures: assemblyManager.mateFeatures.map(mate => ({
        ...mate,
        moveInstanceName: nameOf(mate.moveInstance),
        refInstanceName: nameOf(mate.refInstance),
      })),
    });
  }

  toggle(id: string): void {
    const expanded = new Set(this.state.expanded);
    if (!expanded.delete(id)) expanded.add(id);
    this.set({ expanded });
  }

  /** The row of an instance. It opens everything that the instance sits in. */
  getInstanceItemByIdWithExpand(id: string): InstanceViewInfo | undefined {
    const row = this.rows.get(id);
    const outer: string[] = [];
    for (let at = assemblyManager.getInstance(id)?.parent; at; at = at.parent) outer.push(at.id);
    if (row && outer.length > 0) this.set({ expanded: new Set([...this.state.expanded, ...outer]) });
    return row;
  }

  /** The row of the instance that a feature has inserted. Not called yet. */
  getInstanceItemByFeatureIdWithExpand(featureId: FeatureId): InstanceViewInfo | undefined {
    return this.state.instanceTree.find(row => row.featureId === featureId);
  }

  /** The mates that hold an instance. Not called yet. */
  getMateFeatures(instanceId: string): readonly MateViewInfo[] {
    return this.state.mateFeatures.filter(
      ({ moveInstance, refInstance }) => moveInstance === instanceId || refInstance === instanceId,
    );
  }

  dispose(): void {
    this.rows.clear();
    this.set(atStart);
  }

  private rowsOf(instances: readonly Instance[]): InstanceViewInfo[] {
    return instances.filter(({ isRedefined }) => !isRedefined).map(instance => this.rowOf(instance));
  }

  private rowOf(instance: Instance): InstanceViewInfo {
    const { id, index, name, status, visible, transparent, fix, selected, featureId } = instance;
    const children = this.rowsOf(instance.children);
    const IsValid = Math.min(instance.IsValid, ...children.map(child => child.IsValid));
    const row = {
      id,
      index,
      name,
      status,
      visible,
      transparent,
      fix,
      selected,
      featureId,
      IsValid,
      children,
    };
    this.rows.set(id, row);
    return row;
  }
}

const nameOf = (instanceId: string) => assemblyManager.getInstance(instanceId)?.name ?? '';

export const instanceTreeView = new InstanceTreeView();
