// Received messages as plain records, to be printed and looked at. Not called yet: for whoever looks for a
// fault in what the service sends.
import { tables } from '../schema/tables.generated.ts';
import type { TableName } from '../schema/types.ts';
import { TableView } from '../schema/view.ts';
import { ask } from './getters.ts';
import type { Message, Node, Nothing } from './node.ts';
import { toRecord } from './records.ts';

type Log = Record<string, unknown>;
type Converter<T extends TableName> = (node: Node<T> | Nothing) => Log | undefined;
type Converters = {
  readonly [T in Exclude<TableName, 'DeleteAnnotView' | 'FlatBufferDoc'> as `get${T}`]: Converter<T>;
};

/** With the instances inside a definition, the whole assembly would be printed a second time. */
const leftOut = new Set(['ProtoDataMessage.Instances', 'ProtoDataMessage.InstanceTree']);
const renamed: Record<string, string> = {
  'CurvatureData.CurveCurvatures': 'curveCurvatures',
  'SurfaceCurvatureData.SurfaceCurvatures': 'surfaceCurvatures',
};

function toLog(view: unknown): Log | undefined {
  if (!(view instanceof TableView)) return undefined;
  return toRecord(view, (table, field) => {
    const path = `${table}.${field}`;
    return leftOut.has(path) ? undefined : (renamed[path] ?? field);
  });
}

const member = (field: string) => (node: object | Nothing) => (node ? toLog(ask(node, field)) : undefined);

/** Takes out what has no value, at every depth. Lists keep their length. */
function filterClearObj(value: unknown): void {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return;
  for (const [key, entry] of Object.entries(value)) {
    if (entry === undefined && !Array.isArray(value)) delete (value as Log)[key];
    else filterClearObj(entry);
  }
}

const converters = Object.keys(tables)
  .filter(table => table !== 'DeleteAnnotView' && table !== 'FlatBufferDoc')
  .map(table => [`get${table}`, toLog]);

export const ModelDataLogConverter = {
  ...(Object.fromEntries(converters) as Converters),

  /** Not called yet. */
  getFlatBufferLog(message: Message | Nothing): Log {
    const log = toLog(message) ?? { connectionLost: true };
    filterClearObj(log);
    return log;
  },

  getDataMessage: member('Data') as Converter<'FlatBufferDoc'>,
  getAttributeCurveData: member('Curve') as Converter<'AttributeData'>,
  getAttributeSurfaceData: member('Surface') as Converter<'AttributeData'>,
  getDefineDataMessage: member('DefineData') as Converter<'HandleDataMessage'>,
  getGeometryData: (sketch: Node<'SketchParam'> | Nothing, index: number): Log | undefined =>
    sketch ? toLog(ask(sketch, 'Geometries', index)) : undefined,

  filterClearObj,
};
