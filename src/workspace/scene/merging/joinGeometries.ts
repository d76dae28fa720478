import { Box3, BufferAttribute, BufferGeometry, Sphere } from 'three';

/** Puts geometries of one kind one behind the other into a new one, with the named attributes. */
export function joinGeometries(
  parts: readonly BufferGeometry[],
  names: readonly string[] = ['position'],
): BufferGeometry {
  const vertices = parts.reduce((sum, part) => sum + part.getAttribute('position').count, 0);
  const joined = new BufferGeometry();
  for (const name of names) {
    const itemSize = parts[0]?.getAttribute(name).itemSize ?? 3;
    const numbers = new Float32Array(itemSize * vertices);
    let at = 0;
    for (const part of parts) {
      const { array } = part.getAttribute(name);
      numbers.set(array, at);
      at += array.length;
    }
    joined.setAttribute(name, new BufferAttribute(numbers, itemSize));
  }
  joined.boundingBox = boxOf(parts);
  joined.boundingSphere = joined.boundingBox.getBoundingSphere(new Sphere());
  return joined.setIndex(new BufferAttribute(joinIndexes(parts, vertices), 1));
}

/** Joined from the boxes of the parts, because looking at every point again would take a while. */
function boxOf(parts: readonly BufferGeometry[]): Box3 {
  const box = new Box3();
  for (const part of parts) {
    if (!part.boundingBox) part.computeBoundingBox();
    if (part.boundingBox) box.union(part.boundingBox);
  }
  return box;
}

/** With 16 bits the largest number is reserved: it ends a strip. */
function joinIndexes(parts: readonly BufferGeometry[], vertices: number): Uint16Array | Uint32Array {
  const Numbers = vertices > 65_535 ? Uint32Array : Uint16Array;
  const index = new Numbers(parts.reduce((sum, part) => sum + (part.index?.count ?? 0), 0));
  let [vertex, corner] = [0, 0];
  for (const part of parts) {
    const corners = part.index?.array ?? [];
    for (let i = 0; i < corners.length; i++) index[corner + i] = (corners[i] as number) + vertex;
    vertex += part.getAttribute('position').count;
    corner += corners.length;
  }
  return index;
}
