import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import type { FeatureId } from '../../scene/types.ts';

/** An element of one instance is held to an element of another. The feature and the number there name the mate. */
export interface MateFeature {
  readonly id: FeatureId;
  readonly mateIndex: number;
  readonly uuid: string;
  readonly name: string;
  readonly type: string;
  readonly moveInstance: string;
  readonly moveElement: number;
  readonly movePickPos: readonly number[];
  readonly refInstance: string;
  readonly refElement: number;
  readonly refPickPos: readonly number[];
  readonly offset: number;
  readonly status: number;
}

export const parseMateFeature = (data: Node<'NewMatingData'>): MateFeature => ({
  id: ModelDataReader.getFID(data) ?? 0,
  mateIndex: ModelDataReader.getMID(data) ?? 0,
  uuid: ModelDataReader.getIndex(data) ?? '',
  name: ModelDataReader.getName(data) ?? '',
  type: ModelDataReader.getType(data) ?? '',
  moveInstance: ModelDataReader.getMIns(data) ?? '',
  moveElement: ModelDataReader.getMEle(data) ?? 0,
  movePickPos: [...(ModelDataReader.getMPosArray(data) ?? [])],
  refInstance: ModelDataReader.getRIns(data) ?? '',
  refElement: ModelDataReader.getREle(data) ?? 0,
  refPickPos: [...(ModelDataReader.getRPosArray(data) ?? [])],
  offset: ModelDataReader.getOffset(data) ?? 0,
  status: ModelDataReader.getStatus(data) ?? 0,
});
