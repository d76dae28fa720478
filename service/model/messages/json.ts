// The JSON form of a message: fields by their names, no tags, and the numbers of meshes in a dictionary.
import { type Field, isOffset, layout } from '../../../src/modeldata/schema/layout.ts';
import type { TableName } from '../../../src/modeldata/schema/types.ts';
import { EntityKind } from './kinds.ts';
import { memberOf, type PlainMessage, type PlainRecord } from './records.ts';

const { FACE, EDGE } = EntityKind;

/** Gives each number a token: digits and capital letters up to "P", closed by a character behind "P". */
class Dictionary {
  readonly map: Record<string, number> = {};
  private readonly tokens = new Map<number, string>();

  encode(numbers: ArrayLike<number>): [string] {
    return [Array.from(numbers, number => this.token(number)).join('')];
  }

  private token(number: number): string {
    let token = this.tokens.get(number);
    if (token === undefined) {
      const count = this.tokens.size;
      const closing = String.fromCharCode('a'.charCodeAt(0) + (count % 26));
      token = `${count < 26 ? '' : Math.floor(count / 26)}${closing}`;
      this.tokens.set(number, token);
      this.map[token] = number;
    }
    return token;
  }
}

type Entry = Record<string, unknown>;

/** Where the JSON form departs from a plain object of the table's fields. */
const shapes: Partial<Record<TableName, (record: Entry) => unknown>> = {
  MatrixData: ({ mat }) => mat,
  MatInforData: ({ mat }) => mat,
  SketchLoopData: ({ Value }) => Value,
  OverLapsData: ({ OverLap }) => OverLap,
  TransformInstanceData: ({ key, value }) => ({ [String(key)]: value }),
  AnimationInstanceData: ({ key, value }) => ({ [String(key)]: value }),
  MeasureInforData: ({ Value }) => Value,
  SurfaceCurvature: record =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => [key.replace('Curcature', 'Curvatures'), value]),
    ),
};

/** Only meshes of elements and of a command's intermediate pieces are written in tokens. Previews are plain. */
function brings(table: TableName, record: PlainRecord): boolean | undefined {
  if (table === 'DiscreteInforData') return true;
  return table === 'PreviewDataMessage' ? record.T === FACE || record.T === EDGE : undefined;
}

class JsonWriter {
  readonly dictionary: Dictionary | undefined;
  private encodes = false;

  constructor(tokens: boolean) {
    this.dictionary = tokens ? new Dictionary() : undefined;
  }

  table(name: TableName, record: PlainRecord): unknown {
    const written: Entry = {};
    const outer = this.encodes;
    this.encodes = brings(name, record) ?? outer;
    for (const field of layout(name)) {
      if (field.kind === 'ubyte') continue;
      const value = this.value(name, field, record[field.name]);
      if (value !== undefined) written[field.name] = value;
    }
    this.encodes = outer;
    if (name === 'ElementData') Object.assign(written, { TID: record.TID, TopoId: record.TopoId });
    return shapes[name]?.(written) ?? written;
  }

  private value(table: TableName, field: Field, value: unknown): unknown {
    const { name, kind, vector, members } = field;
    if (value === undefined || value === null) return absent(table, field);
    const write = (entry: unknown) =>
      this.table(memberOf(members, entry as PlainRecord), entry as PlainRecord);
    if (!vector)
      return kind === 'table' || kind === 'union' ? write(value) : kind === 'long' ? Number(value) : value;
    if (name === 'ProtoDatas')
      return Object.fromEntries((value as PlainRecord[]).map(proto => [proto.Id, write(proto)]));
    if (kind === 'string') return value;
    if (isOffset(kind)) return (value as unknown[]).map(write);
    // The binary form keeps 32 bits of these: both forms have to bring the same values.
    const numbers = Array.from(value as ArrayLike<number>, kind === 'float' ? Math.fround : Number);
    return this.dictionary && this.encodes && (name === 'V' || name === 'TE')
      ? this.dictionary.encode(numbers)
      : numbers;
  }
}

/** What a field without a value brings, so that it reads as in the binary form. */
function absent(table: TableName, { name, kind, vector }: Field): unknown {
  if (vector) return name === 'ProtoDatas' ? {} : isOffset(kind) ? [] : undefined;
  // A datum plane without a "Top" is drawn by its width and height.
  if (isOffset(kind) || table === 'DefDataMessage') return undefined;
  return kind === 'bool' ? false : 0;
}

export function writeJson(message: PlainMessage, { tokens = true } = {}): string {
  const writer = new JsonWriter(tokens);
  const root = writer.table('FlatBufferDoc', message) as Entry;
  const data = message.Data as PlainRecord | undefined;
  // The answer to a question for an element's id stands at the root.
  const id = data?.kind === 'IdData' && (data.Value as Entry | undefined);
  const dictionary = writer.dictionary && { EncodeInfo: { Map: writer.dictionary.map } };
  return JSON.stringify({ ...root, ...id, ...dictionary });
}
