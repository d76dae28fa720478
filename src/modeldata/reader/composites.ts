// Getters that bring a table of the binary form into the shape that the JSON form has, and the few that read a field by
// rules of their own.
import { DataModeType, dataMode } from '../../common/dataMode.ts';
import type { TableName, TablesWith, TableVector } from '../schema/types.ts';
import { TableView } from '../schema/view.ts';
import { ask, asks, asksList, getter } from './getters.ts';
import type { Message, Node, Nothing, Numbers, Value } from './node.ts';
import { type RecordOf, toRecord } from './records.ts';
import { unions } from './unions.ts';

type Getter<T extends TableName, Result> = (node: Node<T> | Nothing) => Result | undefined;
type Change<F extends string> = (
  change: Node<'IncrementalCompData'> | Nothing,
) => Value<'IncrementalCompData', F>;
type Params = 'InitCmdData' | 'SerializePreviewData' | 'SpecialPreviewInforData' | 'ErrorStringData';
/** A piece of the model by its id on this device, and by the text that names it everywhere. */
type IdValue = { Id?: number; TopoId?: string; InstanceId?: string };
/** A table of a handle, or the record that a tool has put together in its place. */
type Handle<F extends string> =
  Node<TablesWith<F>> | { readonly [K in F]?: Numbers | number | null } | Nothing;
type Walked = 'ProtoDatas' | 'FeatureDatas' | 'Elements' | 'Entities';

/** A sub-table as a record; without one, a record in which nothing has a value. */
const record = (field: string) =>
  getter(field, node => {
    if (!(field in node)) return undefined;
    const view = ask(node, field);
    return view instanceof TableView ? toRecord(view) : {};
  });

function records(field: string): (node: unknown) => unknown {
  const list = asksList(field);
  return getter(field, node => (list(node) as TableView[] | undefined)?.map(view => toRecord(view)));
}

/** The lower half of a number of 64 bits, signed. */
const lowBits = (field: string) =>
  getter(field, node => (ask(node, field) as { low: number } | undefined)?.low);

/** One typed view for each entry of a list whose tables hold just a vector. */
function vectors(field: string, vector: string): (node: unknown) => unknown {
  const [list, numbers] = [asksList(field), asks(`${vector}Array`)];
  return getter(field, node => list(node)?.map(entry => numbers(entry as object)));
}

/** If a change of an assembly leaves a list out, nothing in that list has changed. */
const change = (field: string) => {
  const list = asksList(field);
  const read = getter(field, node => list(node) ?? []);
  return (node: unknown) => (node ? read(node) : []);
};

/** Also takes records that a tool has put together itself. */
const tolerant = (field: string) =>
  getter(field, node =>
    node instanceof TableView
      ? ask(node, `${field}Array`)
      : ((node as Record<string, unknown>)[field] ?? undefined),
  );

/** The service's schema misspells these four; its JSON form doesn't. */
function curvature(name: string): Getter<'SurfaceCurvature', Numbers> {
  return getter(`${name}Curvatures`, asks(`${name}CurcatureArray`)) as Getter<'SurfaceCurvature', Numbers>;
}

const json = () => dataMode === DataModeType.JSON;

const length = <F extends Walked>(field: F) =>
  ((node: object | Nothing) => {
    if (!node) return undefined;
    if (!json()) return ask(node, `${field}Length`);
    return (node as Record<string, unknown[] | undefined>)[field]?.length;
  }) as <T extends TablesWith<F, TableVector>>(node: Node<T> | Nothing) => number | undefined;

const entry = <F extends Walked>(field: F) =>
  ((node: object | Nothing, index: number) => {
    if (!node) return undefined;
    if (!json()) return ask(node, field, index);
    return (node as Record<string, unknown[] | undefined>)[field]?.[index];
  }) as <T extends TablesWith<F, TableVector>>(
    node: Node<T> | Nothing,
    index: number,
  ) => Value<T, F>[number & keyof Value<T, F>] | undefined;

/** The entries of motions and moves: in the JSON form an object whose one key is the instance's id. */
const keyed = (read: (node: object) => unknown) => (node: object | Nothing, key: string) => {
  if (!node) return undefined;
  return json() ? (node as Record<string, unknown>)[key] : read(node);
};

export const composites = {
  getProtoDatasObjArrayLength: length('ProtoDatas'),
  getFeatureDatasArrayLength: length('FeatureDatas'),
  getElementsObjArrayLength: length('Elements'),
  getEntitiesObjArrayLength: length('Entities'),
  getProtoDatasObjByIndex: entry('ProtoDatas'),
  getFeatureDatasObjByIndex: entry('FeatureDatas'),
  getElementsObjByIndex: entry('Elements'),
  getEntitiesObjByIndex: entry('Entities'),

  getAddProtosObjArray: change('AddProtos') as Change<'AddProtos'>,
  getAddInstancesObjArray: change('AddInstances') as Change<'AddInstances'>,
  getModInstancesObjArray: change('ModInstances') as Change<'ModInstances'>,
  getAddMatingsObjArray: change('AddMatings') as Change<'AddMatings'>,
  getModMatingsObjArray: change('ModMatings') as Change<'ModMatings'>,
  getDelMatingsObjArray: change('DelMatings') as Change<'DelMatings'>,
  getDelProtosArray: change('DelProtos') as Change<'DelProtos'>,
  getDelInstancesArray: change('DelInstances') as Change<'DelInstances'>,

  /** An element's id. */
  getSnapId: lowBits('SnapId') as Getter<'SnapPoint', number>,
  /** How many steps the kernel can take back. */
  getUndoStepNum: lowBits('UndoStepNum') as Getter<'FlatBufferDoc', number>,
  getId_: getter('ID', asks('Id')) as <T extends TablesWith<'Id'>>(
    node: Node<T> | Nothing,
  ) => Value<T, 'Id'> | undefined,
  getStartRotateArray: getter('StartRotate', asks('StartRotate')) as Getter<'TangentHandleData', boolean>,
  getEndRotateArray: getter('EndRotate', asks('EndRotate')) as Getter<'TangentHandleData', boolean>,
  getMinCurvatureArray: curvature('Min'),
  getMaxCurvatureArray: curvature('Max'),
  getMeanCurvatureArray: curvature('Mean'),
  getGaussCurvatureArray: curvature('Gauss'),

  // Only the JSON form has these.
  getArrowType: getter('ArrowType', () => undefined) as Getter<'DimensionDataMessage', number>,
  getEleSnapType: getter('EleSnapType', () => undefined) as Getter<'DimensionDataMessage', number>,
  getElePickPntArray: getter('ElePickPnt', () => undefined) as Getter<'DimensionDataMessage', Numbers>,
  getViewData: getter('ViewData', () => undefined) as Getter<TableName, RecordOf<'ViewData'>>,

  getBoxValue: record('Box') as Getter<'AttributeGeomData' | 'AttributeData', RecordOf<'BoxData'>>,
  getHDValue: record('HD') as Getter<'AttributeNurbsData', RecordOf<'NurbsHandleData'>>,
  getGeometriesObjGeometrieDataArray: records('Geometries') as Getter<
    'ElementData' | 'ConstraintDataMessage',
    RecordOf<'GeometrieData'>[]
  >,
  /** Not called yet. */
  getDiscreteInforDataArray(list: readonly Node<'DiscreteInforData'>[] | Nothing) {
    if (!list) return undefined;
    const made = json() ? list : (list as unknown as TableView[]).map(view => toRecord(view));
    return made as unknown as RecordOf<'DiscreteInforData'>[];
  },

  getMatrixObjMatrixDataArray: vectors('Matrix', 'mat') as Getter<'PreviewDataMessage', Numbers[]>,
  getLoopsObjSketchLoopDataArray: vectors('Loops', 'Value') as Getter<'SolidSketchTopoData', Numbers[]>,
  getOverLapsValue: vectors('OverLaps', 'OverLap') as Getter<'SketchCheckData', Numbers[]>,
  /** Not called yet. */
  getValueObjViewDataArray(node: Node<'ViewDataParam'> | Nothing): Node<'ViewData'>[] | undefined {
    if (!node) return undefined;
    return (json() ? node : asksList('Value')(node)) as Node<'ViewData'>[] | undefined;
  },

  /** The id of the instance that an entry of a move or a motion speaks of. */
  getkey(node: Node<'TransformInstanceData' | 'AnimationInstanceData'> | Nothing): string | undefined {
    if (!node) return undefined;
    return json() ? Object.keys(node)[0] : (ask(node, 'key') as string | undefined);
  },
  getvalueArray: keyed(asks('valueArray')) as (
    node: Node<'TransformInstanceData'> | Nothing,
    key: string,
  ) => Numbers | undefined,
  getvalueObjMatInforDataArray: keyed(node =>
    asksList('value')(node)?.map(frame => ask(frame as object, 'matArray')),
  ) as (node: Node<'AnimationInstanceData'> | Nothing, key: string) => Numbers[] | undefined,

  getParamData: getter('ParamData', node => {
    const text = ask(node, 'ParamData');
    return typeof text === 'string' ? JSON.parse(text) : null;
  }) as Getter<Params, Record<string, unknown> | null>,

  /** The answer to the question which element has a topology id, or which topology id an element has. */
  getIdDataValue(message: Message | Nothing): IdValue | undefined {
    if (!message) return undefined;
    if (json()) return message as IdValue;
    const text = ask(unions.getData<'IdData'>(message) ?? {}, 'Value');
    return typeof text === 'string' ? JSON.parse(text) : undefined;
  },

  getOriginArray_: tolerant('Origin') as (node: Handle<'Origin'>) => Numbers | undefined,
  getDirectionArray_: tolerant('Direction') as (node: Handle<'Direction'>) => Numbers | undefined,
  getDirection2Array_: tolerant('Direction2') as (node: Handle<'Direction2'>) => Numbers | undefined,
  /** A symmetric extrusion reaches half its length to each side. */
  getLength_(node: Handle<'Length'>, handleName?: string): number {
    if (!node) return 0;
    const member = (node as Record<string, unknown>).Length;
    const length = Number(
      typeof member === 'function' ? ask(node, 'Length') : (member ?? (json() ? Number.NaN : 0)),
    );
    return handleName === 'sym' ? length / 2 : length;
  },
};
