import { BufferAttribute, type BufferGeometry } from 'three';
import { roomIn } from '../materials/EdgeMaterial.ts';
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
      parts => before.find(known => isSame(known.parts, parts)) ?? { parts, geometry: withRooms(parts) },
    );
    for (const merged of before) if (!this.kept.includes(merged)) merged.geometry.dispose();
    return this.kept.map(({ geometry }) => geometry);
  }
}

const isSame = <T>(a: readonly T[], b: readonly T[]) =>
  a.length === b.length && a.every((one, i) => one === b[i]);

/** Where bodies are small, the lines of a cut fade. */
function withRooms(parts: readonly BufferGeometry[]): BufferGeometry {
  const joined = joinGeometries(parts);
  const rooms = new Float32Array(joined.getAttribute('position').count);
  let at = 0;
  for (const part of parts) {
    const end = at + part.getAttribute('position').count;
    rooms.fill(part.boundingBox ? roomIn(part.boundingBox) : 0, at, end);
    at = end;
  }
  return joined.setAttribute('room', new BufferAttribute(rooms, 1));
}
