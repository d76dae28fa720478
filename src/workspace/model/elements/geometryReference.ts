import type { ElementId } from '../../scene/types.ts';

/** What a dimension refers to, spelt as the messages and commands spell it. */
export interface GeometryReference {
  GeomId: ElementId;
  SnapType?: number;
  PickPnt?: readonly number[];
}
