import type { ElementId } from '../../scene/types.ts';

/** What a text or a dimension refers to, spelt as the messages and commands spell it. */
export interface GeometryReference {
  GeomTopoId?: string | null;
  GeomId: ElementId;
  SnapType?: number;
  PickPnt?: readonly number[];
  /** Only for an element of an instance. */
  InstanceId?: string;
}
