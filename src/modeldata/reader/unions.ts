// The value behind a union. The binary form names its table by a tag; the JSON form has the table's own object and no
// tag. Callers know which table to expect from the message's mode, the element's geometry or the command they sent.
import { DataModeType, dataMode } from '../../common/dataMode.ts';
import { unions as members } from '../schema/tables.generated.ts';
import type { MemberOf, TableName, UnionName } from '../schema/types.ts';
import { TableView } from '../schema/view.ts';
import { ask, asks, asksList } from './getters.ts';
import type { Message, Node, Nothing } from './node.ts';
import { type RecordOf, toRecord } from './records.ts';

/** The measured quantities by their names. */
type Measures = Record<string, unknown>;

type Payload<M extends TableName> = M extends 'MeasureInforData'
  ? Measures
  : M extends 'MassPropertyData'
    ? RecordOf<M>
    : Node<M>;

/** `read` gets the view of a table of this kind; another one, or a plain record, has no value. */
function resolver(
  owner: TableName,
  field: string,
  read: (view: TableView) => unknown,
): (node: unknown) => unknown {
  return node => {
    if (!node) return undefined;
    if (dataMode === DataModeType.JSON) return (node as Record<string, unknown>)[field] ?? undefined;
    return node instanceof TableView && node.table === owner ? read(node) : undefined;
  };
}

const member = (owner: TableName, field: string) => resolver(owner, field, asks(field));
const records = (owner: TableName, field: string) =>
  resolver(owner, field, view => (asksList(field)(view) as TableView[]).map(view => toRecord(view)));

/** The table that a union's tag names, as a record. A message can leave the table out: its fields then have no value. */
function recordOf(view: TableView, union: UnionName, field: string): Record<string, unknown> | undefined {
  const data = ask(view, field);
  if (data instanceof TableView) return toRecord(data);
  const table = members[union][ask(view, `${field}Type`) as number] ?? 'NONE';
  if (table === 'NONE') return undefined;
  return table === 'PointHandleData' ? { Points: [] } : {};
}

function payload(message: TableView): unknown {
  switch (members.DataMessage[ask(message, 'DataType') as number]) {
    case 'MeasureInforData':
      return recordOf(message, 'DataMessage', 'Data')?.Value ?? undefined;
    case 'MassPropertyData':
      return recordOf(message, 'DataMessage', 'Data');
    default:
      return ask(message, 'Data');
  }
}

const defineData = member('HandleDataMessage', 'DefineData');

export const unions = {
  getData: resolver('FlatBufferDoc', 'Data', payload) as <M extends MemberOf<'DataMessage'>>(
    message: Message | Nothing,
  ) => Payload<M> | undefined,

  getCurve: member('AttributeData', 'Curve') as <M extends MemberOf<'AttributeCurveData'>>(
    attribute: Node<'AttributeData'> | Nothing,
  ) => Node<M> | undefined,

  getSurface: member('AttributeData', 'Surface') as <M extends MemberOf<'AttributeSurfaceData'>>(
    attribute: Node<'AttributeData'> | Nothing,
  ) => Node<M> | undefined,

  getDefineData: defineData as <M extends MemberOf<'DefineDataMessage'>>(
    handle: Node<'HandleDataMessage'> | Nothing,
  ) => Node<M> | undefined,

  /** Also takes a handle that a tool has put together itself. */
  getDefineData_<M extends MemberOf<'DefineDataMessage'>>(
    handle: Node<'HandleDataMessage'> | { DefineData: RecordOf<M> } | Nothing,
  ): Node<M> | RecordOf<M> | undefined {
    if (handle && !(handle instanceof TableView) && 'DefineData' in handle) return handle.DefineData;
    return defineData(handle) as Node<M> | undefined;
  },

  getDefineDataValue: resolver('HandleDataMessage', 'DefineData', view =>
    recordOf(view, 'DefineDataMessage', 'DefineData'),
  ) as (handle: Node<'HandleDataMessage'> | Nothing) => RecordOf<MemberOf<'DefineDataMessage'>> | undefined,

  getGapsValue: records('SketchCheckData', 'Gaps') as (
    check: Node<'SketchCheckData'> | Nothing,
  ) => RecordOf<'GapsData'>[] | undefined,

  getGeometriesObjGeometriesDataArray: records('DimensionDataMessage', 'Geometries') as (
    dimension: Node<'DimensionDataMessage'> | Nothing,
  ) => RecordOf<'GeometriesData'>[] | undefined,
};
