import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { FeatureId, FeatureRecord } from '../../scene/types.ts';

/** How an entry of a message changes a feature. */
export const FeatureOpt = { Add: 'Add', Update: 'Update', Delete: 'Delete', Edit: 'Edit' } as const;
export type FeatureOpt = (typeof FeatureOpt)[keyof typeof FeatureOpt];

export const FeatureStatus = {
  Normal: 'Normal',
  Suppressed: 'Suppressed',
  RollBack: 'RollBack',
  Deleted: 'Deleted',
  Failed: 'Failed',
} as const;
export type FeatureStatus = (typeof FeatureStatus)[keyof typeof FeatureStatus];

/** Bits of `flag`. */
const [KEPT, UNSUPPRESSED, UNEDITED] = [1, 2, 4];

/** A step in the history of the part. */
export class Feature implements FeatureRecord {
  id: FeatureId = 0;
  name = '';
  /** "XY", "YZ" and "XZ" are the three default datum planes. */
  uuid: string | null = null;
  type = '';
  suppressed = false;
  /** Stands behind the roll-back bar. */
  rolledOff = false;
  flag = 0;
  /** False when it could not be rebuilt. */
  normal = true;
  parent: FeatureId = 0;
  visible = true;
  selected = false;
  highlight = false;
  renaming = false;
  subType: string | null = '';
  /** Greyed because an earlier feature is being edited. */
  cover = false;
  dimensionVisble?: number;

  static makeFeature(data: Node<'FeatureData'>): Feature {
    const feature = new Feature();
    feature.id = ModelDataReader.getID(data) ?? 0;
    feature.type = ModelDataReader.getType(data) ?? '';
    feature.uuid = ModelDataReader.getIndex(data) ?? null;
    feature.name = ModelDataReader.getName(data) ?? '';
    feature.flag = ModelDataReader.getFlag(data) ?? 0;
    feature.parent = ModelDataReader.getParent(data) ?? 0;
    feature.subType = ModelDataReader.getSubType(data) || feature.type;
    return feature;
  }

  /** Not called yet. */
  get canDelete(): boolean {
    return (this.flag & KEPT) === 0;
  }
  /** Not called yet. */
  get canSuppress(): boolean {
    return (this.flag & UNSUPPRESSED) === 0;
  }
  get canEdit(): boolean {
    return (this.flag & UNEDITED) === 0;
  }

  /** Shows or hides what the feature has made. */
  setVisible(visible: boolean): void {
    for (const element of elementManager.getElementsByFeature(this)) {
      if (visible) element.activate();
      else element.deactivate();
    }
    entityManager.getEntityByFeatureId(this.id)?.setVisible(visible);
    this.visible = visible;
  }

  /** Does nothing for an empty status. */
  applyStatus(status: string | null | undefined): void {
    if (status === FeatureStatus.Normal) this.resetStatus();
    else if (status === FeatureStatus.Suppressed) this.suppressed = true;
    else if (status === FeatureStatus.RollBack) this.rolledOff = true;
    else if (status === FeatureStatus.Failed) this.normal = false;
  }

  resetStatus(): void {
    this.suppressed = false;
    this.rolledOff = false;
    this.normal = true;
  }
}
