import type { BufferGeometry } from 'three';
import { joinGeometries } from '../merging/joinGeometries.ts';

interface Merged {
  parts: readonly BufferGeometry[];
  geometry: BufferGeometry;
}

/** The bare triangles of many bodies as one geometry. Merging takes a while, so what is asked for again is kept. */
export class MergedFaces {
  private kept: Merged[] = [];

  /** Gives one geometry for each list. Those of the last call that aren't asked for again are released. */
  of(lists: readonly (readonly BufferGeometry[])[]): BufferGeometry[] {
    const before = this.kept;
    this.kept = lists.map(
      parts => before.find(known => isSame(known.parts, parts)) ?? { parts, geometry: joinGeometries(parts) },
    );
    for (const merged of before) if (!this.kept.includes(merged)) merged.geometry.dispose();
    return this.kept.map(({ geometry }) => geometry);
  }
}

const isSame = <T>(a: readonly T[], b: readonly T[]) =>
  a.length === b.length && a.every((one, i) => one === b[i]);
