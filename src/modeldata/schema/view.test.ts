import { describe, expect, it } from 'vitest';
import { everyField } from '../../../service/model/messages/everyField.ts';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import { toRecord } from '../reader/records.ts';
import { rootView } from './rootView.ts';
import { unions } from './tables.generated.ts';

// The standard compiler wrote these two from model.fbs. It knows nothing of this reader or writer.
const behindSizePrefix = `
  2AEAACQAAAAAAAAAHAAkAAcACAAAAAwAEAAAAAAAAAAAABQAAAAcABwAAAAAAAAERAAAABgAAAD/////BQAAAAAAAAAAAAAAAADQPwQAAA
  BQYXJ0AAAAABwAEAAAAAAABAAAAAAAAAAAAAAAAAAAAAgADAAcAAAASAEAABQAAAAEAAAAAgAAAAgAAAD3////AQAAABwAAAAYABQACAAA
  AAAABwAAAAwAAAAAAAAAEAAYAAAAAAAAAQcAAAB0AAAABAAAAAEAAAAYAAAAFAAUAAQACAAAAAAAAAAMAAAAEAAUAAAALAAAABwAAAAIAA
  AABAAAAAMAAAAAAAAAAgAAAAEAAAACAAAAAAAAPwAAoL8EAAAAZmFjZQAAAAAUABQAAAAAAAYACAAHAAwAAAAQABQAAAAAAAIBVAAAABwA
  AAAEAAAABwAAACMxNTMyNUMAAAAGAAgABAAGAAAABAAAAAMAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA8D8AAAAADAAUAAgAAAAAAAQADA
  AAABAAAAAAAAAAAADgPwAAAAADAAAAAAAAAAAA8D8AAAAAAAAAQAAAAAAAAAhAAAAAAAIAAAAQAAAABAAAAAEAAABiAAAAAwAAAOi9tAA=
`;
const sketch = `
  IAAAAAAAGgAcAAAAAAAAAAAAAAAIAAAADAAHAAAAEAAaAAAAAAAAARQAAAAUAAAAAwAAAAAAAAAAAAAAsP///wEAAAAUAAAAEAAQAAQAAA
  AAAAAACAAMABAAAAAFAAAA5AAAABAAAAAMABAAAAAEAAgADAAMAAAAxAAAABgAAAAEAAAAAQAAAAgAAAAEAAQABAAAAAIAAABQAAAAFAAA
  ABAADAAAAAAABAAAAAAACAAQAAAAAgAAAAQAAAADAAAAAAAAAAAANEAAAAAAAAAUQAAAAAAAAAAAEAAUAAAAAAAIAAcADAAQABAAAAAAAA
  ABAQAAACgAAAAEAAAAAwAAAAAAAAAAAERAAAAAAAAAAAAAAAAAAAAAAAAAAAADAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAIA
  AAACBAAABwAAAOiNieWbvjEA
`;

/** Without typed views and the names of members, which only one side has. */
const plain = (value: unknown): unknown =>
  JSON.parse(
    JSON.stringify(value, (key, entry) => {
      if (key === 'kind') return undefined;
      return ArrayBuffer.isView(entry) ? Array.from(entry as Float64Array) : entry;
    }),
  );

const read = (text: string, start = 0) =>
  plain(toRecord(rootView('FlatBufferDoc', Uint8Array.from(Buffer.from(text, 'base64')), start)));

it('reads what the standard compiler wrote', () => {
  const Geometries = [
    { Index: 1, Reference: true, StartPnt: [0, 0, 0], EndPnt: [40, 0, 0] },
    { Index: 2, Reference: false, StartPnt: null, CenterPnt: [20, 5, 0] },
  ];
  expect(read(sketch)).toMatchObject({
    CurrentFeature: [
      { ID: 5, Name: '草图1', Params: { Geometries, Constraints: [{ ConstraintType: null }] } },
    ],
    Error: { Code: null },
    SketchWorkState: true,
    RedoStepNum: 3,
  });
});

it('reads a message behind a size prefix, where nothing stands on its own alignment', () => {
  const element = {
    ...{ ID: 7, Visible: true },
    A: { Curve: { SA: 0.5, CP: [1, 2, 3] }, Surface: { Norm: [0, 0, 1] }, Color: '#15325C' },
    D: [{ T: 'face', V: [0.5, -1.25], I: [0, 2, 1], VN: 4 }],
  };
  expect(read(behindSizePrefix, 4)).toMatchObject({
    Data: { DelInstances: ['轴', 'b'], ModElements: [element], DelElements: [8, -9] },
    ...{ Mode: 'Part', Status: -1, UndoStepNum: 5, ModelTime: 0.25 },
  });
});

describe('reads every field that the service writes', () => {
  it.each(unions.DataMessage.slice(1).map((name, at) => [name, at + 1] as const))('%s', (_, member) => {
    const message = everyField('FlatBufferDoc', member);
    expect(plain(toRecord(rootView('FlatBufferDoc', writeFlatBuffer(message))))).toEqual(plain(message));
  });
});

it('reads 64-bit integers in halves, and any byte but 0 as true', () => {
  const bytes = writeFlatBuffer({ UndoStepNum: 2 ** 32 + 5, SketchWorkState: true });
  expect(rootView('FlatBufferDoc', bytes).UndoStepNum()).toEqual({ low: 5, high: 1 });
  bytes[bytes.lastIndexOf(1)] = 2;
  expect(rootView('FlatBufferDoc', bytes).SketchWorkState()).toBe(true);
});
