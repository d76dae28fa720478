import { Builder } from 'flatbuffers';
import { expect, it } from 'vitest';
import { ModelDataReader } from './ModelDataReader.ts';

it('reads a field', () => {
  const b = new Builder();
  const mode = b.createString('create');
  b.startObject(13);
  b.addFieldInt32(4, 7, 0);
  b.addFieldOffset(3, mode, 0);
  b.finish(b.endObject());
  const message = ModelDataReader.parse(b.asUint8Array().slice());
  expect(ModelDataReader.getMode(message)).toBe('create');
  expect(ModelDataReader.getStatus(message)).toBe(7);
  expect(ModelDataReader.getSketchWorkState(message)).toBe(false);
});
