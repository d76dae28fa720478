import type { ElementId } from '../../scene/types.ts';

/** What a text or a dimension refers to, spelt as the messages and commands spell it. */
export interface GeometryReference {
  GeomTopoId?: string | null;
  GeomId: ElementId;
  SnapType?: number;
  PickPnt?: readonly number[];
  /** Where the element is one of an instance. */
  InstanceId?: string;
}
