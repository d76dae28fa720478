// What a drawing needs to know of a body.
import type { Triangles } from '../model/geometry/mesh.ts';
import type { Frame, Vec3 } from '../model/geometry/vector.ts';
import type { Folds } from './folds.ts';

export type Face = { readonly mesh: Triangles; readonly isRound: boolean };
/** How two faces meet in an edge. */
export type Bend = {
  readonly faces: readonly [Face, Face];
  /** Of both faces, in some places along the edge. */
  readonly normals: readonly (readonly [Vec3, Vec3])[];
  /**
   * A smooth one can't be seen itself, as where a rounding begins. A joint is one that leads across a rounding, and behind a
   * divided one the same face goes on.
   */
  readonly kind: 'sharp' | 'smooth' | 'joint' | 'divided';
  /** Whether each face looks the same way all along the edge. */
  readonly isEven: boolean;
};

export type Edge = {
  readonly points: ArrayLike<number>;
  /** Of an arc. */
  readonly center?: Vec3 | undefined;
  /** Unknown where only one face ends there. */
  readonly bend?: Bend | undefined;
  /** The two bodies that run into each other there. */
  readonly crossing?: readonly [Placed, Placed];
};
export type Body = {
  readonly faces: readonly Face[];
  readonly edges: readonly Edge[];
  readonly folds: readonly Folds[];
  /** The back of a solid hides nothing that its front doesn't hide. */
  readonly kind: 'solid' | 'open';
  /** Others are seen through it, but not its own back. */
  readonly isClear: boolean;
};
export type Placed = { readonly body: Body; readonly frame: Frame };
