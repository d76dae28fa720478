// What was read from a CAD file, as plain data: it crosses from the process that reads files, and is kept as it is.
import type { Triangles } from '../model/geometry/mesh.ts';
import type { Vec3 } from '../model/geometry/vector.ts';
import type { Placed } from '../model/part/models.ts';

export type CadModel = CadContent & {
  /** Names of files that belong to it and that didn't come with it or can't be read. */
  readonly missing: readonly string[];
};

export type CadContent = {
  /** That of the assembly, or of a part that stands alone. */
  readonly name?: string;
  /** What its file is called. */
  readonly title?: string;
  /** Each part once, by a key of its own. */
  readonly parts: Readonly<Record<string, CadPart>>;
  /** Empty for a file that holds a single part. */
  readonly instances: readonly Placed[];
  /** All of it as one part, if only one of its components has a shape. */
  readonly single?: CadPart | undefined;
};

/** Some programs write a single part with components that have no shape. */
export function isSinglePart(instances: readonly Placed[]): boolean {
  const placed = instances.filter(({ proto }) => proto !== undefined);
  return placed.length > 1 && placed.filter(({ unloaded }) => !unloaded).length === 1;
}

export type CadPart = { readonly name: string; readonly bodies: readonly CadBody[] };

export type CadBody = {
  readonly name: string;
  /** As "#rrggbb". */
  readonly color?: string | undefined;
  /** Below 1 for what can be seen through. */
  readonly opacity?: number | undefined;
  readonly hidden?: true | undefined;
  /** The faces of a solid or a shell. A body of loose triangles has a `mesh` instead. */
  readonly faces: readonly CadFace[];
  readonly mesh?: Triangles | undefined;
  /** Each once. Faces name them by their places here. */
  readonly edges?: readonly CadEdge[];
  readonly vertices?: readonly Vec3[];
  /** Exact figures. An open shell has no volume. */
  readonly mass?: CadMass | undefined;
};

export type CadMass = { readonly area: number; readonly volume: number; readonly center: Vec3 };

export type CadFace = {
  readonly mesh: Triangles;
  readonly color?: string | undefined;
  readonly surface?: CadSurface;
  /** The exact area. */
  readonly area?: number;
  /** The outer loop of edges first. */
  readonly loops?: readonly (readonly number[])[];
};

export type CadSurface =
  | { readonly kind: 'plane'; readonly normal: Vec3 }
  | { readonly kind: 'cylinder'; readonly axis: Vec3; readonly origin: Vec3; readonly radius: number }
  /** The radius of a torus is that of its tube, as with a rounding around a boss. */
  | { readonly kind: 'sphere' | 'torus'; readonly radius: number }
  | { readonly kind: 'cone' | 'other' };

export type CadEdge = {
  /** Three numbers a point. */
  readonly points: ArrayLike<number>;
  readonly length: number;
  /** The places of its first and last vertex, or of the only one of a closed edge. */
  readonly ends: readonly number[];
  readonly kind: 'line' | 'circle' | 'other';
  readonly center?: Vec3;
  readonly radius?: number;
};

/** The files that came in together, by name. A file that comes alone is one of one. */
export type CadFiles = ReadonlyMap<string, Uint8Array>;

/** Why a file can't be shown, in the words that the list of tasks has for it. */
export class Unreadable extends Error {}
