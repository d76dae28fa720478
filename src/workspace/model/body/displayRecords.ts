// The drawable data of an element as plain arrays, from either form of a message.
import { ModelDataReader, type Node, type Numbers } from '../../../modeldata/reader/ModelDataReader.ts';
import { plainNumbers } from '../../../modeldata/reader/tokens.ts';
import { generateFaceIndex1, generateFaceIndex2 } from './indexBuffers.ts';

/** Those of previews lack some fields. */
export type DisplayRecord = Node<'DiscreteInforData'> | Node<'DiscreteData'>;

const { getVArray, getTEArray, getNArray, getIArray, getFT, getFN, getT } = ModelDataReader;

const floats = (numbers: Numbers): Float32Array =>
  numbers instanceof Float32Array ? numbers : Float32Array.from(numbers);

export const kindOf = (record: DisplayRecord): string | undefined => getT(record);

/** Three numbers for each vertex. In the binary form this is a view on the message. */
export function positionsOf(record: DisplayRecord): Float32Array {
  const encoded = getVArray(record);
  return encoded ? floats(plainNumbers(encoded)) : new Float32Array();
}

export function texturePositionsOf(record: DisplayRecord): Float32Array | undefined {
  const encoded = getTEArray(record);
  return encoded && encoded.length > 0 ? floats(plainNumbers(encoded)) : undefined;
}

/** Undefined if there aren't as many normals as vertices. */
export function normalsOf(record: DisplayRecord, vertices: Float32Array): Float32Array | undefined {
  const normals = getNArray(record);
  return normals && normals.length === vertices.length ? floats(normals) : undefined;
}

export function triangleIndexOf(record: DisplayRecord, vertices: number): ArrayLike<number> {
  const index = getIArray(record);
  if (index && index.length > 0) return index;
  const unindexed = record as Node<'DiscreteInforData'>;
  // In the JSON form the count may be wrong.
  const count = Math.min(getFN(unindexed) ?? 0, vertices);
  switch (getFT(unindexed)) {
    case 6:
      return generateFaceIndex1(count);
    case 7:
      return generateFaceIndex2(count);
    default:
      return [];
  }
}
