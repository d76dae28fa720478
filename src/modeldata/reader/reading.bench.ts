// Reading every vertex and index of a large model through the reader, against reading the same bytes through bare typed
// arrays.

import type { Figure } from '../../../scripts/figure.ts';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import { ModelDataReader } from './ModelDataReader.ts';

const FACES = 10_000;
/** Per face; a vertex takes 12 bytes, and the two triangles that come with it 24. */
const VERTICES = 280;

/**
 * The closing `slice` copies the message into a buffer of its own that starts at offset 0, and the
 * bare reading below builds its arrays on that buffer.
 */
function message(): Uint8Array {
  const V = Float32Array.from({ length: 3 * VERTICES }, (_, i) => i);
  // The indices wrap at 280, so the 1,680 of a face name each vertex six times.
  const I = Int32Array.from({ length: 6 * VERTICES }, (_, i) => i % VERTICES);
  const Elements = Array.from({ length: FACES }, (_, ID) => ({ ID, T: 19, D: [{ T: 't', V, I }] }));
  return writeFlatBuffer({ EntityType: 1, Data: { kind: 'AssemblyPartData', Elements } }).slice();
}

function sum(list: Float32Array | Int32Array): number {
  let total = 0;
  for (let at = 0; at < list.length; at += 1) total += list[at] ?? 0;
  return total;
}

type Piece = readonly [V: Float32Array, I: Int32Array];

/** Vertices and indices of each face, found through the reader. */
function* pieces(bytes: Uint8Array): Generator<Piece> {
  const data = ModelDataReader.getData<'AssemblyPartData'>(ModelDataReader.parse(bytes));
  const count = ModelDataReader.getElementsObjArrayLength(data) ?? 0;
  for (let at = 0; at < count; at += 1)
    for (const piece of ModelDataReader.getDObjArray(ModelDataReader.getElementsObjByIndex(data, at)) ?? [])
      yield [
        ModelDataReader.getVArray(piece) as Float32Array,
        ModelDataReader.getIArray(piece) as Int32Array,
      ];
}

/**
 * Takes the minimum of seven runs, since a pause for garbage collection or other work can lengthen
 * a run but not shorten it.
 */
function fastest(read: () => number): number {
  const times = Array.from({ length: 7 }, () => {
    const start = performance.now();
    read();
    return performance.now() - start;
  });
  return Math.min(...times);
}

export default async function (): Promise<Figure[]> {
  const bytes = message();
  // Found once, outside the timing, so that the bare side pays only for making arrays and summing.
  // The offsets fit `bytes.buffer` as long as the reader gives views on it; a copied list would
  // count from another buffer.
  const places = [...pieces(bytes)].map(piece =>
    piece.map(({ byteOffset, length }) => [byteOffset, length] as const),
  );
  const bare = fastest(() => {
    let total = 0;
    for (const [v = [0, 0], i = [0, 0]] of places)
      total += sum(new Float32Array(bytes.buffer, ...v)) + sum(new Int32Array(bytes.buffer, ...i));
    return total;
  });
  // `pieces` parses anew in each run, so this time includes checking the whole message and finding
  // each face.
  const reader = fastest(() => {
    let total = 0;
    for (const [V, I] of pieces(bytes)) total += sum(V) + sum(I);
    return total;
  });
  // A figure of 1.2 means that the reader took a fifth longer than the bare arrays.
  const megabytes = Math.round(bytes.length / 1e6);
  return [
    {
      name: `model message of ${megabytes} MB: reader / bare typed arrays`,
      figure: reader / bare,
      limit: 1.2,
    },
  ];
}
