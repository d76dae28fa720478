import { BufferAttribute, BufferGeometry } from 'three';

interface Merged {
  parts: readonly BufferGeometry[];
  geometry: BufferGeometry;
}

/** The bare triangles of many bodies as one geometry. Merging takes a while, so what is asked for again is kept. */
export class MergedFaces {
  private kept: Merged[] = [];

  /** One geometry for each list. Those of the call before that aren't asked for any more are released. */
  of(lists: readonly (readonly BufferGeometry[])[]): BufferGeometry[] {
    const before = this.kept;
    this.kept = lists.map(
      parts => before.find(known => isSame(known.parts, parts)) ?? { parts, geometry: merge(parts) },
    );
    for (const merged of before) if (!this.kept.includes(merged)) merged.geometry.dispose();
    return this.kept.map(({ geometry }) => geometry);
  }
}

const isSame = <T>(a: readonly T[], b: readonly T[]) =>
  a.length === b.length && a.every((one, i) => one === b[i]);

function merge(parts: readonly BufferGeometry[]): BufferGeometry {
  const vertices = parts.reduce((sum, part) => sum + part.getAttribute('position').count, 0);
  const position = new Float32Array(3 * vertices);
  const index = new Uint32Array(parts.reduce((sum, part) => sum + (part.index?.count ?? 0), 0));
  let [vertex, corner] = [0, 0];
  for (const part of parts) {
    const points = part.getAttribute('position');
    const corners = part.index?.array ?? [];
    position.set(points.array, 3 * vertex);
    for (let i = 0; i < corners.length; i++) index[corner + i] = (corners[i] as number) + vertex;
    vertex += points.count;
    corner += corners.length;
  }
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(position, 3))
    .setIndex(new BufferAttribute(index, 1));
}
