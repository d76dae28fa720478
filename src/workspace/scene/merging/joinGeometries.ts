import { Box3, BufferAttribute, BufferGeometry, Sphere, type TypedArray } from 'three';

/** Puts geometries of one kind one behind the other into a new one, with the named attributes. */
export function joinGeometries(
  parts: readonly BufferGeometry[],
  names: readonly string[] = ['position'],
): BufferGeometry {
  const joined = emptyAround(parts);
  for (const name of names)
    joined.setAttribute(name, new BufferAttribute(joinNumbers(parts, name), sizeOf(parts, name)));
  return joined.setIndex(new BufferAttribute(joinIndexes(parts), 1));
}

/**
 * The same for the renderer alone, which joins the numbers anew whenever it uploads them. They go through memory that all
 * uploads share: to fill new memory would take ten times as long.
 */
export function joinForUpload(parts: readonly BufferGeometry[], names: readonly string[]): BufferGeometry {
  const joined = emptyAround(parts);
  const vertices = verticesOf(parts);
  for (const name of names)
    joined.setAttribute(
      name,
      joinedLater(() => joinNumbers(parts, name, lend), vertices, sizeOf(parts, name)),
    );
  return joined.setIndex(joinedLater(() => joinIndexes(parts, lend), cornersOf(parts), 1));
}

function joinedLater(join: () => TypedArray, count: number, itemSize: number): BufferAttribute {
  const numbers = new BufferAttribute(new Float32Array(), itemSize);
  return Object.defineProperties(numbers, { array: { get: join }, count: { value: count } });
}

let lent = new ArrayBuffer();

function lend(bytes: number): ArrayBuffer {
  if (lent.byteLength < bytes) lent = new ArrayBuffer(bytes);
  return lent;
}

const anew = (bytes: number) => new ArrayBuffer(bytes);

const verticesOf = (parts: readonly BufferGeometry[]) =>
  parts.reduce((sum, part) => sum + part.getAttribute('position').count, 0);

const cornersOf = (parts: readonly BufferGeometry[]) =>
  parts.reduce((sum, { index }) => sum + (index?.count ?? 0), 0);

const sizeOf = ([first]: readonly BufferGeometry[], name: string) => first?.getAttribute(name).itemSize ?? 3;

/** Its bounds come from those of the parts, because looking at every point again would take a while. */
function emptyAround(parts: readonly BufferGeometry[]): BufferGeometry {
  const boundingBox = new Box3();
  for (const part of parts) {
    if (!part.boundingBox) part.computeBoundingBox();
    if (part.boundingBox) boundingBox.union(part.boundingBox);
  }
  const boundingSphere = boundingBox.getBoundingSphere(new Sphere());
  return Object.assign(new BufferGeometry(), { boundingBox, boundingSphere });
}

/** A single part needs no copy, however large it is. */
function joinNumbers(parts: readonly BufferGeometry[], name: string, memory = anew): TypedArray {
  const lists = parts.map(part => part.getAttribute(name).array);
  const [first] = lists;
  if (first && lists.length === 1) return first;
  const length = sizeOf(parts, name) * verticesOf(parts);
  const numbers = new Float32Array(memory(4 * length), 0, length);
  let at = 0;
  for (const list of lists) {
    numbers.set(list, at);
    at += list.length;
  }
  return numbers;
}

/** With 16 bits the largest number is reserved: it ends a strip. */
function joinIndexes(parts: readonly BufferGeometry[], memory = anew): TypedArray {
  const [first] = parts;
  if (first?.index && parts.length === 1) return first.index.array;
  const Numbers = verticesOf(parts) > 65_535 ? Uint32Array : Uint16Array;
  const length = cornersOf(parts);
  const index = new Numbers(memory(Numbers.BYTES_PER_ELEMENT * length), 0, length);
  let [vertex, corner] = [0, 0];
  for (const part of parts) {
    const corners = part.index?.array ?? [];
    for (let i = 0; i < corners.length; i++) index[corner + i] = (corners[i] as number) + vertex;
    vertex += part.getAttribute('position').count;
    corner += corners.length;
  }
  return index;
}
