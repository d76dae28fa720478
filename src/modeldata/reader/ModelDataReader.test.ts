/*
 * Checks that one set of getters gives the same values whether a message came as FlatBuffers bytes
 * or as JSON. Plain messages are written in both forms, opened, and walked table by table along
 * the schema's layout, so a field is compared as soon as a getter for it exists. Separate tests
 * fix the edge cases: absent fields, ids of 64 bits, unions with a tag but no table, token text,
 * payloads that are no message, and the printed log. Data mode and token dictionary are shared
 * state that tests set and the cleanup after each one resets.
 */
import { Builder } from 'flatbuffers';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Kernel } from '../../../service/model/kernel.ts';
import { everyField } from '../../../service/model/messages/everyField.ts';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import { writeJson } from '../../../service/model/messages/json.ts';
import type { PlainMessage } from '../../../service/model/messages/records.ts';
import { writeMessage } from '../../../service/model/messages/writer.ts';
import { AesCipher } from '../../common/aesCipher.ts';
import { DataModeType, setDataMode } from '../../common/dataMode.ts';
import { eventBus } from '../../common/eventBus.ts';
import { layout } from '../schema/layout.ts';
import { rootView } from '../schema/rootView.ts';
import { unions } from '../schema/tables.generated.ts';
import type { TableName } from '../schema/types.ts';
import { DamagedMessage } from '../schema/verify.ts';
import { TableView } from '../schema/view.ts';
import { ModelDataLogConverter } from './ModelDataLogConverter.ts';
import { type Message, ModelDataReader as Reader } from './ModelDataReader.ts';
import { clearEncodeMap, decode, plainNumbers, setEncodeMap } from './tokens.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

/** Reads a written message in one of the two forms, with its dictionary set. */
function open(message: PlainMessage, mode: DataModeType): Message {
  // The mode stays set after the return. Getters look at it on every call, so the caller can go on
  // reading in this form.
  setDataMode(mode);
  const parsed = Reader.parse(mode === DataModeType.JSON ? writeJson(message) : writeFlatBuffer(message));
  if (!parsed) throw new Error('no message');
  setEncodeMap(Reader.getEncodeInfoMap(parsed));
  return parsed;
}

// The test that decodes without a dictionary relies on this cleanup, and so do the tests that
// never set a mode.
afterEach(() => {
  setDataMode(DataModeType.FlatBuffer);
  clearEncodeMap();
});

type Getter = (node: unknown, key?: unknown) => unknown;
/**
 * Untyped access for names put together at run time. A name without a getter gives undefined here
 * instead of a compile error.
 */
const all = Reader as unknown as Record<string, Getter>;

/** Getters whose result is the shape that the JSON form has from the start. */
const shaped: Record<string, string> = {
  'PreviewDataMessage.Matrix': 'getMatrixObjMatrixDataArray',
  'SolidSketchTopoData.Loops': 'getLoopsObjSketchLoopDataArray',
  'SketchCheckData.OverLaps': 'getOverLapsValue',
  'HandleDataMessage.DefineData': 'getDefineDataValue',
  'AnimationInstanceData.value': 'getvalueObjMatInforDataArray',
  'SurfaceCurvature.MinCurcature': 'getMinCurvatureArray',
  'SurfaceCurvature.GaussCurcature': 'getGaussCurvatureArray',
  // In the JSON form this field belongs to the message itself.
  'IdData.Value': 'none',
};

/**
 * Builds the getter's name from the field's shape: a scalar `Mode` gives `getMode`, a number
 * vector `Mat` gives `getMatArray`, a table vector `Faces` gives `getFacesObjArray`. Entries in
 * `shaped` take precedence, and 'none' matches no getter, so that field is skipped.
 */
const getterOf = (table: TableName, field: string): Getter | undefined => {
  const { vector = false, kind = 'int' } = layout(table).find(({ name }) => name === field) ?? {};
  const ending = !vector ? '' : kind === 'table' || kind === 'string' ? 'ObjArray' : 'Array';
  return all[shaped[`${table}.${field}`] ?? `get${field}${ending}`];
};

/**
 * Makes results of both forms comparable: a typed array becomes a list, where JSON would print an
 * object with index keys, and undefined becomes null, so absent and null count as equal.
 */
const plain = (value: unknown): unknown =>
  JSON.parse(
    JSON.stringify(value ?? null, (_, entry) =>
      ArrayBuffer.isView(entry) ? [...(entry as Float64Array)] : entry,
    ),
  );

/** Asks both forms of a table for all that the getters know of it, down to its last record. */
function compare(binary: unknown, json: unknown, path: string): number {
  // Whatever is not a table view is compared whole and counts as one value.
  if (!(binary instanceof TableView)) {
    expect(plain(json), path).toEqual(plain(binary));
    return 1;
  }
  let asked = 0;
  for (const { name, kind } of layout(binary.table)) {
    const read = kind === 'ubyte' ? undefined : getterOf(binary.table, name);
    if (!read) continue;
    // The mode has to change around each read. In JSON mode a getter would take the view's
    // accessor function itself for the value.
    setDataMode(DataModeType.FlatBuffer);
    const fromBinary = read(binary);
    setDataMode(DataModeType.JSON);
    // Entries of moves and motions are objects with the instance's id as their one key, so their
    // getters need that key. It is read after the switch to JSON, since `getkey` depends on the
    // mode too.
    const sent = read(json, Reader.getkey(json as Parameters<typeof Reader.getkey>[0]));
    // Float lists can arrive as token text in the JSON form, while the binary side already has
    // numbers.
    const fromJson =
      Array.isArray(sent) && typeof sent[0] === 'string' && kind === 'float' ? decode(sent) : sent;
    // Where the JSON form has an object in place of a list, its values are matched by position.
    const entries = (list: unknown) => (Array.isArray(list) ? list : Object.values(list as object));
    const here = `${path}.${name}`;
    if (Array.isArray(fromBinary) && fromBinary[0] instanceof TableView)
      for (const [at, entry] of fromBinary.entries())
        asked += compare(entry, entries(fromJson)[at], `${here}[${at}]`);
    else asked += compare(fromBinary, fromJson, here);
  }
  return asked;
}

// The first union entry is skipped, and `at + 1` restores the index in the whole list, so the
// first name tested has member 1.
it.each(unions.DataMessage.slice(1).map((name, at) => [name, at + 1] as const))(
  'gives the same values for %s in both forms',
  (_, member) => {
    const message = everyField('FlatBufferDoc', member);
    const binary = open(message, DataModeType.FlatBuffer);
    const json = open(message, DataModeType.JSON);
    // Guards against a walk that passes only because it found hardly any getters to ask.
    expect(compare(binary, json, 'message')).toBeGreaterThan(10);
  },
);

it.each([DataModeType.FlatBuffer, DataModeType.JSON])(
  'finds the element that a topology id names (mode %i)',
  mode => {
    const answer = open({ Data: { kind: 'IdData', Value: { Id: 7 } } }, mode);
    // In the binary form the id comes out of the JSON text in `Value`; in the JSON form the
    // message itself is the answer.
    expect(Reader.getIdDataValue(answer)?.Id).toBe(7);
  },
);

it.each([DataModeType.FlatBuffer, DataModeType.JSON])(
  'opens what the service sends (mode %i)',
  async mode => {
    setDataMode(mode);
    const sent = writeMessage(new Kernel().document('flange').load(), mode);
    const message = Reader.parse(await AesCipher.decrypt(new Uint8Array(sent)));
    const names = Reader.getEntitiesObjArray(Reader.getData<'AssemblyPartData'>(message))?.map(entity =>
      Reader.getName(entity),
    );
    expect(names).toContain('法兰');
  },
);

it('gives nothing for no node, an absent field and a table without the field, but 0 and false for absent scalars', () => {
  // `A` is written as a table without fields, so `attribute` below is a real node in which
  // everything is absent.
  const message = open(
    { Data: { kind: 'IncrementalCompData', AddElements: [{ A: {} }] } },
    DataModeType.FlatBuffer,
  );
  const change = Reader.getData<'IncrementalCompData'>(message);
  const element = Reader.getAddElementsObjArray(change)?.[0];
  const attribute = Reader.getA(element);
  expect(Reader.getID(undefined)).toBeUndefined();
  expect(Reader.getID(element)).toBe(0);
  expect(Reader.getVisible(element)).toBe(false);
  expect(Reader.getTextContent(element)).toBeUndefined();
  // An absent list of tables reads as an empty list, but an absent vector of numbers, as in the
  // next line, as undefined.
  expect(Reader.getDObjArray(element)).toEqual([]);
  expect(Reader.getPointArray(attribute)).toBeUndefined();
  expect(Reader.getCurve(attribute)).toBeUndefined();
  // A sub-table read as a record gives an empty record when absent, whereas `getCurve` gives
  // undefined.
  expect(Reader.getBoxValue(attribute)).toEqual({});
  expect(all.getVolume?.(attribute)).toBeUndefined();
  expect(Reader.getModInstancesObjArray(change)).toEqual([]);
  // Lists of a change are empty even without a node, unlike those of the other getters.
  expect(Reader.getModInstancesObjArray(undefined)).toEqual([]);
});

it('reads ids of 64 bits by their low 32, signed', () => {
  // 2^32 + 5 has 5 in its low half; 0xffffffff has all 32 low bits set, which is -1 when signed.
  const Points = [2n ** 32n + 5n, 0xffffffffn].map(SnapId => ({ SnapId }));
  const HandleData = [{ DefineData: { kind: 'PointHandleData', Points } }] as const;
  const message = open({ Data: { kind: 'SerializePreviewData', HandleData } }, DataModeType.FlatBuffer);
  const handle = Reader.getHandleDataObjArray(Reader.getData<'SerializePreviewData'>(message))?.[0];
  const points = Reader.getPointsObjArray(Reader.getDefineData<'PointHandleData'>(handle));
  expect(points?.map(point => Reader.getSnapId(point))).toEqual([5, -1]);
});

it('gives no values for a table that a message names and leaves out', () => {
  // Writes a table that holds nothing but a union's tag. FlatBuffers keeps the union's table in
  // the slot after the tag, and that slot stays out. A tag of 0 equals the default given to the
  // builder, so it isn't written either.
  const naming = (owner: TableName, slot: number, tag: number) => {
    const builder = new Builder();
    builder.startObject(slot + 1);
    builder.addFieldInt8(slot, tag, 0);
    builder.finish(builder.endObject());
    return rootView(owner, builder.asUint8Array());
  };
  const [mass, measures, points] = [17, 12, 5];
  expect(all.getData?.(naming('FlatBufferDoc', 0, mass))).toEqual({});
  expect(all.getData?.(naming('FlatBufferDoc', 0, measures))).toBeUndefined();
  expect(all.getDefineDataValue?.(naming('HandleDataMessage', 2, points))).toEqual({ Points: [] });
  expect(all.getDefineDataValue?.(naming('HandleDataMessage', 2, 0))).toBeUndefined();
});

it('takes handles that a tool has put together itself', () => {
  // The mode is still FlatBuffer here, yet plain objects work, because these getters read the
  // member directly when the node is no view.
  const handle = { Origin: [1, 2, 3], Length: 8 };
  expect(Reader.getOriginArray_(handle)).toEqual([1, 2, 3]);
  expect(Reader.getDirectionArray_({})).toBeUndefined();
  expect([Reader.getLength_(handle, 'sym'), Reader.getLength_(handle), Reader.getLength_(undefined)]).toEqual(
    [4, 8, 0],
  );
  // The record comes back as the same object, not as a copy.
  expect(Reader.getDefineData_<'DistanceHandleData'>({ DefineData: handle })).toBe(handle);
});

describe('tokens', () => {
  // With this map 'a1ba' splits into a, 1b, a. An unknown token such as z keeps its place as
  // undefined, digits without a closing letter give nothing, and a list of plain numbers gives an
  // empty list.
  const map = { a: 1.5, '1b': -2 };

  it.each([
    ['a1ba', [1.5, -2, 1.5]],
    [['a1ba'], [1.5, -2, 1.5]],
    ['aza', [1.5, undefined, 1.5]],
    ['a12', [1.5]],
    ['', []],
    [[3, 4], []],
  ])('reads %j', (text, numbers) => {
    setEncodeMap(map);
    expect(decode(text)).toEqual(numbers);
  });

  it('passes everything on without a dictionary', () => {
    expect([decode([3, 4]), decode('a')]).toEqual([[3, 4], 'a']);
  });

  it('leaves plain numbers alone beside token text', () => {
    setEncodeMap(map);
    // Under the same dictionary `decode` would turn [3, 4] into an empty list.
    expect([plainNumbers(['a']), plainNumbers([3, 4])]).toEqual([[1.5], [3, 4]]);
  });
});

describe('a payload that is no message', () => {
  const mark = '{"connectionLost": true}';
  const refresh = vi.fn();
  beforeEach(() => {
    refresh.mockClear();
    // Vitest runs a function returned from `beforeEach` as cleanup, so the result of `on` is
    // handed back to it.
    return eventBus.on('showRefreshTip', refresh);
  });

  it('announces a lost connection once', () => {
    expect(Reader.parse(bytes(mark))).toBeUndefined();
    expect(refresh).toHaveBeenCalledTimes(1);
    expect(Reader.getConnectionLost(undefined)).toBe(true);
  });

  it('leaves the announcement to whoever applies the message in the JSON form', () => {
    setDataMode(DataModeType.JSON);
    expect(Reader.getConnectionLost(Reader.parse(mark))).toBe(true);
    expect(refresh).not.toHaveBeenCalled();
  });

  it('is empty or damaged', () => {
    expect(Reader.parse(new Uint8Array())).toBeUndefined();
    // One changed byte leaves valid JSON, but it no longer passes for the mark and is then
    // rejected as a damaged binary message.
    expect(() => Reader.parse(bytes(mark.replace(' ', '\n')))).toThrow(DamagedMessage);
    expect(refresh).not.toHaveBeenCalled();
  });
});

it('prints a message as plain records without what has no value', () => {
  const message = open(
    {
      UndoStepNum: 2 ** 32 + 5,
      Data: { kind: 'CurvatureData', CurveCurvatures: [{ Id: 3 }] },
    },
    DataModeType.FlatBuffer,
  );
  const log = ModelDataLogConverter.getFlatBufferLog(message);
  // Null stays in the log, only undefined is taken out. The step number keeps its low 32 bits:
  // 2^32 + 5 prints as 5.
  expect(log).toMatchObject({
    Mode: null,
    UndoStepNum: 5,
    Data: { curveCurvatures: [{ Id: 3, CompId: null }] },
  });
  expect(log).not.toHaveProperty('Error');
  expect(ModelDataLogConverter.getFlatBufferLog(undefined)).toEqual({ connectionLost: true });
});
