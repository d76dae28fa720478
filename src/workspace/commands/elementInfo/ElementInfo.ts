import type { Vector3 } from 'three';
import type { ElementType, EntityType } from '../../scene/enums.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, FeatureId } from '../../scene/types.ts';

/** What a command keeps of something picked: enough to name it, to find it again and to show it. */
export interface ElementInfo {
  name: string;
  /** "" for a feature and an instance. */
  type: ElementType | EntityType | '';
  /** Of the element, body or feature. A point on a curve has the id of its curve. */
  id?: ElementId | FeatureId;
  /** The instance of an assembly that it was picked in, or that it is. */
  instanceId?: string;
  isFeature?: true;
  /** Which point of a curve. */
  pointType?: PointOnCurveType;
  /** Where a datum line runs that the kernel doesn't know: from the origin in its direction. */
  vertices?: readonly [Vector3, Vector3];
  datumPlaneId?: ElementId;
  /** Which copy of a pattern it leaves out, counted along the pattern's two directions. */
  dir1?: number;
  dir2?: number;
}
