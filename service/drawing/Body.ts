// What a drawing needs to know of a body.
import type { Triangles } from '../model/mesh.ts';
import type { Frame, Vec3 } from '../model/vector.ts';
import type { Folds } from './folds.ts';

export type Face = { readonly mesh: Triangles; readonly isRound: boolean };
/** Where one face goes over into another without a bend that can be seen. */
export type SmoothEdge = {
  /** Of both faces, in some places along the edge. */
  readonly normals: readonly (readonly [Vec3, Vec3])[];
  /** Whether one face goes on as the other. */
  readonly isDivided: boolean;
  /** Whether it only leads across a rounding, from one of its sides to the other. */
  readonly isRung: boolean;
};

export type Edge = {
  readonly points: ArrayLike<number>;
  /** Of an arc. */
  readonly center?: Vec3 | undefined;
  readonly smooth?: SmoothEdge | undefined;
  /** Where two bodies run into each other. */
  readonly isCrossing?: boolean;
};
export type Body = {
  readonly faces: readonly Face[];
  readonly edges: readonly Edge[];
  readonly folds: readonly Folds[];
  /** The back of a solid hides nothing that its front doesn't hide. Through a clear body everything is seen. */
  readonly kind: 'solid' | 'open' | 'clear';
};
export type Placed = { readonly body: Body; readonly frame: Frame };
