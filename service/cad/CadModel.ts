// What was read from a CAD file, as plain data: it crosses from the process that reads files, and is kept as it is.
import type { Mesh } from '../model/mesh.ts';
import type { Placed } from '../model/samples/sample.ts';

export type CadModel = {
  /** Each part once, by a key of its own. */
  readonly parts: Readonly<Record<string, CadPart>>;
  /** Empty for a file that holds a single part. */
  readonly instances: readonly Placed[];
  /** Names of files that it refers to and that didn't come with it. */
  readonly missing: readonly string[];
};

export type CadPart = { readonly name: string; readonly bodies: readonly CadBody[] };

export type CadBody = {
  readonly name: string;
  /** As "#rrggbb". */
  readonly color?: string | undefined;
  /** The faces of a solid or a shell. A body of loose triangles has a `mesh` instead. */
  readonly faces: readonly CadFace[];
  readonly mesh?: Mesh | undefined;
};

export type CadFace = { readonly mesh: Mesh; readonly color?: string | undefined };

/** The files that came in together, by name. A file that comes alone is one of one. */
export type CadFiles = ReadonlyMap<string, Uint8Array>;

/** Why a file can't be shown, in the words that the list of tasks has for it. */
export class Unreadable extends Error {}
