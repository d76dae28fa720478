/*
 * Checks that a binary message is either refused with a DamagedMessage when its root view is made,
 * or can then be read to the last field. Seeded damage to generated messages covers the general
 * case. Messages built by hand cover shared tables, triangle counts and nesting that multiplies.
 */
import { Builder } from 'flatbuffers';
import { expect, it } from 'vitest';
import { everyField } from '../../../service/model/messages/everyField.ts';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import { toRecord } from '../reader/records.ts';
import { rootView } from './rootView.ts';
import { unions } from './tables.generated.ts';
import { DamagedMessage } from './verify.ts';

/** The same numbers in every run: a message that breaks the reader has to be found again. */
function random(seed: number): (below: number) => number {
  // Each call moves the one shared state on, so an added or reordered call changes all damage
  // after it. `>>> 0` keeps the state within 0 to 2 ** 32 - 1, and the result therefore below
  // `below`.
  let state = seed;
  return below => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** Reads everything that a message holds; a JSON text in it may well be broken. */
function readAll(bytes: Uint8Array): 'read' | 'damaged' {
  try {
    toRecord(rootView('FlatBufferDoc', bytes));
  } catch (error) {
    // Any other error, such as the RangeError of a DataView read past its end, goes on and fails
    // the test.
    if (error instanceof DamagedMessage) return 'damaged';
    if (!(error instanceof SyntaxError)) throw error;
  }
  return 'read';
}

it('reads nothing outside a cut, flipped or random message', () => {
  const next = random(7);
  // The first entry is skipped, so `at + 1` is a member's place in the full list, which is its
  // tag.
  const messages = unions.DataMessage.slice(1).map((_, at) =>
    writeFlatBuffer(everyField('FlatBufferDoc', at + 1)),
  );
  // A cut drops at least one byte. Flipping writes one to eight bytes, some perhaps with the value
  // they had. In random bytes about half are drawn below 16, which makes small offsets and lengths
  // more likely.
  const damage = [
    (bytes: Uint8Array) => bytes.slice(0, next(bytes.length)),
    (bytes: Uint8Array) => {
      const flipped = bytes.slice();
      for (let count = 1 + next(8); count > 0; count -= 1) flipped[next(bytes.length)] = next(256);
      return flipped;
    },
    () => Uint8Array.from({ length: next(400) }, () => next(next(2) ? 256 : 16)),
  ];
  const results = { read: 0, damaged: 0 };
  for (let run = 0; run < 12_000; run += 1) {
    const bytes = messages[next(messages.length)] ?? new Uint8Array();
    results[readAll(damage[run % damage.length]?.(bytes) ?? bytes)] += 1;
  }
  // Each kind of damage gets 4,000 runs, so one kind alone can't reach this bound.
  expect(results.damaged).toBeGreaterThan(5_000);
  expect(results.read).toBeGreaterThan(500);
});

it('reads faces that share one appearance', () => {
  const builder = new Builder();
  const text = builder.createString('#c0392b');
  builder.startObject(15);
  for (const field of [7, 8, 12, 14]) builder.addFieldOffset(field, text, 0);
  const look = builder.endObject();
  const faces = Array.from({ length: 100 }, () => {
    builder.startObject(12);
    builder.addFieldOffset(5, look, 0);
    return builder.endObject();
  });
  // The builder writes from back to front, so the face added first ends up last, at index 99.
  builder.startVector(4, faces.length, 4);
  for (const face of faces) builder.addOffset(face);
  const Elements = builder.endVector();
  builder.startObject(10);
  builder.addFieldOffset(4, Elements, 0);
  builder.finish(builder.endObject());
  const part = rootView('AssemblyPartData', builder.asUint8Array());
  expect(part.Elements(99)?.A()?.Color()).toBe('#c0392b');
});

// V holds four points, and a strip over four points has two triangles, so the first row just fits.
it.each([
  ['a strip of all its points', { FT: 7, FN: 2 }, 'read'],
  ['a count beside the corners, which hold', { FN: 2_000_000_000, I: [0, 1, 2] }, 'read'],
  ['more triangles than points', { FT: 6, FN: 2_000_000_000 }, 'damaged'],
])('checks the number of triangles of a mesh: %s', (_, mesh, result) => {
  const D = [{ T: 't', V: [0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0], ...mesh }];
  const message = writeFlatBuffer({ Data: { kind: 'AssemblyPartData', Elements: [{ ID: 1, D }] } });
  expect(readAll(message)).toBe(result);
});

// Each level lists the one before it twice: 40 stored tables unfold into 2 ** 40 - 1.
it('gives up on a small message that unfolds into millions of tables', () => {
  const builder = new Builder();
  let node = 0;
  for (let level = 0; level < 40; level += 1) {
    const children = node === 0 ? [] : [node, node];
    builder.startVector(4, children.length, 4);
    for (const child of children) builder.addOffset(child);
    const vector = builder.endVector();
    builder.startObject(3);
    builder.addFieldOffset(2, vector, 0);
    node = builder.endObject();
  }
  builder.finish(node);
  expect(() => rootView('InstanceNode', builder.asUint8Array())).toThrow(DamagedMessage);
});
