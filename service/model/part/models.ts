// What documents hold when they are first opened: one of the samples or what was read from a CAD file.
import type { Frame } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import type { Feature } from '../state/state.ts';
import type { PartPieces } from './PartPieces.ts';

/** A part as it is first opened: its features in the tree's order, and the bodies that they make. */
export type PartModel = {
  readonly features: readonly Omit<Feature, 'id'>[];
  readonly variables?: readonly Plain<'VariableData'>[];
  /** Half the width of the standard planes, 100 when left out. */
  readonly planeHalf?: number;
  /** True if its curves can't be divided more finely than they are. */
  readonly hasFixedMesh?: true;
  build(part: PartPieces): void;
};

/** One placement of a part, or a sub-assembly that only holds others. Its frame is that of what it sits in. */
export type Placed = {
  readonly id: string;
  readonly name: string;
  readonly proto?: string;
  readonly parent?: string;
  readonly frame: Frame;
  readonly fix?: boolean;
  readonly hidden?: boolean;
  /** It stands in the tree, but its part wasn't loaded. */
  readonly unloaded?: boolean;
};

/** Two instances that touch with their first face of a kind. */
export type FirstMate = {
  readonly type: string;
  readonly name: string;
  readonly moving: string;
  readonly reference: string;
  readonly surface: number;
};

export type AssemblyModel = {
  readonly protos: Readonly<Record<string, { readonly name: string; readonly part: PartModel }>>;
  readonly instances: readonly Placed[];
  readonly mates: readonly FirstMate[];
};
