// How the faces, edges and vertices of a body hang together. All are known by their ids.
import type { Plain } from '../messages/records.ts';

export class Skin {
  readonly faces: readonly number[];
  private readonly loops = new Map<number, readonly (readonly number[])[]>();
  private readonly beside = new Map<number, Set<number>>();
  private readonly ends = new Map<number, readonly number[]>();
  private readonly leaving = new Map<number, number[]>();

  constructor({ Faces = [], Edges = [] }: Plain<'SolidSketchTopoData'> = {}) {
    this.faces = Faces.map(({ ID = 0 }) => ID);
    for (const { ID = 0, Loops = [] } of Faces) {
      const loops = Loops.map(({ Coedges = [] }) => Array.from(Coedges));
      this.loops.set(ID, loops);
      for (const edge of loops.flat()) this.beside.set(edge, (this.beside.get(edge) ?? new Set()).add(ID));
    }
    for (const { ID = 0, Vertices = [] } of Edges) {
      this.ends.set(ID, Array.from(Vertices));
      for (const vertex of Array.from(Vertices))
        this.leaving.set(vertex, [...(this.leaving.get(vertex) ?? []), ID]);
    }
  }

  /** The edges around a face and around each hole in it. */
  loopsOf(face: number): readonly (readonly number[])[] {
    return this.loops.get(face) ?? [];
  }

  edgesOf(face: number): readonly number[] {
    return this.loopsOf(face).flat();
  }

  facesAt(edge: number): readonly number[] {
    return [...(this.beside.get(edge) ?? [])];
  }

  endsOf(edge: number): readonly number[] {
    return this.ends.get(edge) ?? [];
  }

  edgesFrom(vertex: number): readonly number[] {
    return this.leaving.get(vertex) ?? [];
  }
}
