import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import type { FeatureId } from '../../scene/types.ts';
import { Feature, FeatureOpt, FeatureStatus } from '../features/Feature.ts';

type FeatureData = Node<'FeatureData'>;

/** The first one has no parent. */
const NONE = -1;

/**
 * The steps that made dimensions and labels. They come with a load, beside the part's own history, and are never
 * suppressed, rolled back or edited.
 */
export class PmiFeatures {
  private features = new Map<FeatureId, Feature>();

  /** Each one stands behind its parent. */
  get featureList(): readonly Feature[] {
    return [...this.features.values()];
  }

  getFeature(id: FeatureId): Feature | undefined {
    return this.features.get(id);
  }

  load(records: readonly FeatureData[]): void {
    for (const data of records) this.parseFeature(data);
    this.order();
  }

  dispose(): void {
    this.features.clear();
  }

  private parseFeature(data: FeatureData): void {
    const id = ModelDataReader.getID(data) ?? 0;
    const opt = ModelDataReader.getOpt(data);
    if (opt === FeatureOpt.Delete) this.features.delete(id);
    if (opt !== FeatureOpt.Add && opt !== FeatureOpt.Update) return;
    const known = opt === FeatureOpt.Update ? this.features.get(id) : undefined;
    const feature = known ?? Feature.makeFeature(data);
    feature.flag = ModelDataReader.getFlag(data) ?? 0;
    const status = ModelDataReader.getStatus(data);
    if (status === FeatureStatus.Normal) feature.normal = true;
    if (status === FeatureStatus.Failed) feature.normal = false;
    this.features.set(id, feature);
  }

  /** Those without a known parent stay behind the others. */
  private order(): void {
    const followers = new Map([...this.features.values()].map(feature => [feature.parent, feature]));
    const ordered = new Map<FeatureId, Feature>();
    let next = followers.get(NONE);
    while (next && !ordered.has(next.id)) {
      ordered.set(next.id, next);
      next = followers.get(next.id);
    }
    this.features = new Map([...ordered, ...this.features]);
  }
}
