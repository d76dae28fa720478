// Makes corner numbers for display data that comes without any.

/** `count` separate triangles. */
export const generateFaceIndex1 = (count: number): number[] => Array.from({ length: 3 * count }, (_, i) => i);

/** A strip of `count` triangles, all of them seen from the same side. */
export const generateFaceIndex2 = (count: number): number[] =>
  Array.from({ length: count }, (_, i) => (i % 2 === 0 ? [i, i + 1, i + 2] : [i + 1, i, i + 2])).flat();

/** The `count` segments of a polyline. */
export const generateEdgeIndex = (count: number): number[] =>
  Array.from({ length: 2 * count }, (_, i) => (i + 1) >> 1);

export type IndexArray = Uint16Array | Uint32Array;

/**
 * With 16 bits, larger numbers would start again at 0 and give false triangles. The largest one is reserved: it ends
 * a strip.
 */
export function indexArray(length: number, vertices: number): IndexArray {
  return vertices > 65_535 ? new Uint32Array(length) : new Uint16Array(length);
}
