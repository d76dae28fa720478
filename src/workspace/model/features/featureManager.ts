import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import type { FeatureId } from '../../scene/types.ts';
import { Feature, FeatureOpt } from './Feature.ts';

type FeatureData = Node<'FeatureData'>;

/** Uuids of the three default datum planes. */
export const viewDatumPlaneUUIds = ['XY', 'YZ', 'XZ'] as const;
const isDefaultPlane = ({ uuid }: Feature) => viewDatumPlaneUUIds.some(own => own === uuid);

/** The history of the open part, in the order of its tree. */
export class FeatureManager {
  /** The default datum planes, which stand outside the tree. */
  initFeatureList: Feature[] = [];
  featureList: Feature[] = [];
  /** Both lists by id. */
  readonly featureMap = new Map<FeatureId, Feature>();
  featureInEdit: Feature | null = null;
  /** The place in the tree of the last feature before the roll-back bar. */
  rollIndex = -1;
  /** Deleted features, until they come back. */
  stashList: Feature[] = [];
  private updateFeatureListArray: Feature[] = [];

  /** Applies one entry of a message. */
  parseFeature(data: FeatureData): void {
    const id = ModelDataReader.getID(data) ?? 0;
    switch (ModelDataReader.getOpt(data)) {
      case FeatureOpt.Add:
        this.add(data);
        break;
      case FeatureOpt.Delete:
        this.stashFeature(id);
        break;
      case FeatureOpt.Update:
        this.update(this.featureMap.get(id) ?? this.enter(data), data);
        break;
      case FeatureOpt.Edit:
        this.edit(this.featureMap.get(id), data);
        break;
    }
  }

  addFeature(feature: Feature): void {
    if (this.featureMap.has(feature.id)) this.takeOut(feature.id);
    this.featureMap.set(feature.id, feature);
    if (isDefaultPlane(feature)) {
      this.addInitFeature(feature);
      return;
    }
    this.rollIndex += 1;
    const parent = this.featureMap.get(feature.parent);
    // Most features come in the order of the tree, so this is the usual case.
    if (parent) this.featureList.splice(this.featureList.lastIndexOf(parent) + 1, 0, feature);
    else this.featureList.push(feature);
  }

  addInitFeature(feature: Feature): void {
    if (!this.initFeatureList.some(({ id }) => id === feature.id)) this.initFeatureList.push(feature);
  }

  removeFeature(id: FeatureId): void {
    this.takeOut(id);
    this.featureMap.delete(id);
  }

  /** Moves it right behind its parent. */
  reorderFeature(feature: Feature): void {
    const at = this.featureList.indexOf(feature);
    const parent = this.featureList.findIndex(({ id }) => id === feature.parent);
    if (at < 0 || parent < 0 || at === parent + 1) return;
    this.featureList.splice(at, 1);
    this.featureList.splice(at > parent ? parent + 1 : parent, 0, feature);
  }

  getFeature(id: FeatureId): Feature | undefined {
    return this.featureMap.get(id);
  }

  getFeatureFromInitByUUId(uuid: string): Feature | undefined {
    return this.initFeatureList.find(feature => feature.uuid === uuid);
  }

  /** Null if the feature may not be edited. Not called yet. */
  getEditableFeature(id: FeatureId | null | undefined): Feature | null | undefined {
    if (!id) return null;
    const feature = this.featureMap.get(id);
    return feature && !feature.canEdit ? null : feature;
  }

  stashFeature(id: FeatureId): void {
    const feature = this.featureMap.get(id);
    this.removeFeature(id);
    if (feature) this.stashList.push(feature);
  }

  assignFeatureFromStash({ id }: Feature): void {
    const at = this.stashList.findIndex(stashed => stashed.id === id);
    if (at >= 0) this.stashList.splice(at, 1);
  }

  cancelSelection(): void {
    for (const feature of [...this.featureList, ...this.initFeatureList]) feature.selected = false;
  }

  /** Gives the planes that have changed. Called again with these, it puts them back. Not called yet. */
  toggleDatumPlanesVisibility(
    visible: boolean,
    list: readonly Feature[] = [...this.featureList, ...this.initFeatureList],
  ): Feature[] {
    const planes = list.filter(({ type }) => type === 'DatumPlane');
    const changed = planes.filter(plane => plane.visible !== visible);
    for (const plane of planes) plane.setVisible(visible);
    return changed;
  }

  /** Greys the features from an edited one on. */
  updateFeatureListForEdit(id: FeatureId): void {
    const at = this.featureList.findIndex(feature => feature.id === id);
    if (at < 0) return;
    for (const feature of this.featureList.slice(at)) {
      feature.cover = true;
      this.updateFeatureListArray.push(feature);
    }
  }

  undoUpdateFeatureListForEdit(): void {
    for (const feature of this.updateFeatureListArray) feature.cover = false;
    this.updateFeatureListArray = [];
  }

  dispose(): void {
    this.featureInEdit = null;
    this.featureList = [];
    this.initFeatureList = [];
    this.stashList = [];
    this.updateFeatureListArray = [];
    this.featureMap.clear();
    this.rollIndex = -1;
  }

  private add(data: FeatureData): void {
    const feature = Feature.makeFeature(data);
    feature.dimensionVisble = ModelDataReader.getDimensionVisble(data);
    feature.applyStatus(ModelDataReader.getStatus(data));
    this.assignFeatureFromStash(feature);
    this.addFeature(feature);
  }

  private enter(data: FeatureData): Feature {
    const feature = Feature.makeFeature(data);
    this.addFeature(feature);
    return feature;
  }

  private update(feature: Feature, data: FeatureData): void {
    feature.flag = ModelDataReader.getFlag(data) ?? 0;
    feature.resetStatus();
    feature.applyStatus(ModelDataReader.getStatus(data));
    const parent = ModelDataReader.getParent(data) ?? 0;
    if (parent === feature.parent) return;
    feature.parent = parent;
    this.reorderFeature(feature);
  }

  private edit(known: Feature | undefined, data: FeatureData): void {
    const feature = known ?? this.enter(data);
    if (known) known.subType = ModelDataReader.getSubType(data) ?? null;
    feature.dimensionVisble = ModelDataReader.getDimensionVisble(data);
    feature.normal = true;
    feature.applyStatus(ModelDataReader.getStatus(data));
  }

  private takeOut(id: FeatureId): void {
    const at = this.featureList.findIndex(feature => feature.id === id);
    if (at >= 0) this.featureList.splice(at, 1);
  }
}

export const featureManager = new FeatureManager();
