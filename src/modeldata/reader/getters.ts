// Most getters differ only in the field they read and in the shape of what they give. These lists are the getters;
// a name that the schema doesn't have, or not with this shape, doesn't compile.
import { DataModeType, dataMode } from '../../common/dataMode.ts';
import type { AnyField, NumberVector, Scalar, TableName, TablesWith, TableVector } from '../schema/types.ts';
import type { EncodedNumbers, Node, Nothing, Numbers, Triple, Value } from './node.ts';

type Single = Scalar | 'string' | TableName;

/** `getMode`: the value, the text, or the table behind the field. */
// biome-ignore format: a list of words reads better in rows
const singles = [
  'SnapId', 't', 'u', 'v', 'PointType', 'DirType', 'row', 'Col', 'WpDir', 'L', 'Constraints',
  'VariableExpression', 'VariableDescription', 'VariableType', 'VariableUnit', 'VariableValue', 'NewName',
  'SystemValue', 'DiameterFlag', 'SL', 'EL', 'R', 'MinorRad', 'MajorRad', 'HD', 'Message', 'Color',
  'Opacity', 'Material', 'Geom', 'Geometry', 'G', 'ConstraintData', 'OFID', 'Attr', 'TopoData', 'Opt',
  'Flag', 'DimensionVisble', 'ProtoId', 'Fix', 'IsValid', 'MID', 'Align', 'MIns', 'MEle', 'RIns', 'REle',
  'Offset', 'CategoryName', 'RedoData', 'InitData', 'IsPartData', 'StartLength', 'EndLength', 'RefParam',
  'InstanceIndex', 'SweepDirectionData', 'GeomTopoId', 'FN', 'FT', 'ArcType', 'RelView', 'Text', 'ArrowPos',
  'DimColor', 'FeatureIndex', 'ParamName', 'DimLineType', 'LeadType', 'DimLineWidth', 'LeftArrowType',
  'RightArrowType', 'FrameType', 'FontColor', 'FontGap', 'FontName', 'FontSize', 'IsBold', 'IsItalic',
  'IsUnderLine', 'LineVerSpace', 'IsAllSurfaces', 'DatumType', 'DatumTargetType', 'DimTextPos', 'TolType',
  'ValPrecision', 'TolPrecision', 'GapDis', 'ID1', 'ID2', 'SnapType1', 'SnapType2', 'W', 'H', 'Top',
  'Bottom', 'Left', 'Right', 'Volume', 'Code', 'Description', 'SketchWorkState', 'Mode', 'EntityType',
  'RollFeatureId', 'Error', 'CompId', 'SnapType', 'LineId', 'Reference', 'Area', 'Box', 'Status', 'Type',
  'Index', 'Name', 'SubType', 'Parent', 'FeatureId', 'T', 'D', 'TID', 'A', 'SA', 'EA', 'TopoId', 'FID',
  'DefData', 'TextContent', 'Visible', 'InstanceId', 'DimensionData', 'GeomId', 'DimStatus', 'ParamIndex',
  'DimVariable', 'VariableName', 'Value', 'Radius', 'Length', 'Angle', 'StartAngle', 'EndAngle', 'VN', 'VO',
  'ID', 'Id', 'DocId', 'VersionId',
] as const satisfies readonly AnyField<Single>[];

/** `getMatArray`: a vector of numbers. */
// biome-ignore format: a list of words reads better in rows
const vectors = [
  'Pnt', 'MP', 'SV', 'EV', 'Dimensions', 'Logics', 'SnapStatus', 'MinCorner', 'MaxCorner', 'Norm', 'ST',
  'ET', 'SplitPnts', 'MinorVec', 'MajorVec', 'IntpPnts', 'Coedges', 'Vertices', 'Value', 'Mat', 'MPos',
  'RPos', 'RelPMI', 'DelAnnotViews', 'UndoData', 'Direction1', 'StartTang', 'EndTang', 'Status', 'VectorX',
  'VectorY', 'VectorZ', 'NewSrfData', 'OldSrfData', 'OffsetVector', 'GeomPnts', 'RefPlane', 'Point1',
  'Point2', 'OverLap', 'ShortCurves', 'O', 'X', 'BaryCenter', 'PointExts', 'Triangles', 'SP', 'EP',
  'Points', 'Magnitude', 'DelElements', 'DelEntities', 'CP', 'CPS', 'Point', 'PickPnt', 'StartPnt',
  'EndPnt', 'MidPnt', 'CenterPnt', 'Direction', 'Direction2', 'Origin', 'Position', 'I', 'V', 'TE', 'N',
  'mat', 'Matrix',
] as const satisfies readonly AnyField<NumberVector>[];

/** `getSPTriple`: the first three numbers of a vector, copied: a view would keep the whole message alive. */
// biome-ignore format: a list of words reads better in rows
const triples = [
  'SP', 'EP', 'MP', 'SV', 'EV', 'ST', 'ET', 'CP', 'MajorVec', 'MinorVec', 'PickPnt', 'Position',
  'OffsetVector', 'Point', 'MinCorner', 'MaxCorner', 'O', 'N', 'X',
] as const satisfies readonly AnyField<'[double]' | '[float]'>[];

/** `getFacesObjArray`: the tables of a vector, as a new list on each call. */
// biome-ignore format: a list of words reads better in rows
const lists = [
  'Faces', 'Edges', 'Vertices', 'Curves', 'SketchRegion', 'Children', 'AddVariables', 'ModVariables',
  'DelVariables', 'AddAnnotViews', 'ModAnnotViews', 'ModProtos', 'Matrix', 'TransformInstance', 'value',
  'AnimationInstance', 'TransformData', 'AnimationData', 'MiddleData', 'Gaps', 'OverLaps',
  'CurveCurvatures', 'SurfaceCurvatures', 'CurrentFeature', 'ProtoDatas', 'Matings', 'Entities',
  'Instances', 'InstanceTree', 'Variables', 'ViewDatas', 'AddElements', 'ModElements', 'AddEntities',
  'ModEntities', 'FeatureDatas', 'PreviewData', 'D', 'TopoData', 'Dimensions', 'Constraints', 'SketchTexts',
  'Points', 'Loops', 'Elements', 'Geometries', 'Value', 'HandleData',
] as const satisfies readonly AnyField<TableVector>[];

type Get<F extends string, Type, Result = never> = <T extends TablesWith<F, Type>>(
  node: Node<T> | Nothing,
) => ([Result] extends [never] ? Value<T, F> : Result) | undefined;

/** Mesh data can arrive as tokens. */
type Encoded<F> = F extends 'V' | 'TE' ? EncodedNumbers : never;

type Getters = {
  readonly [F in (typeof singles)[number] as `get${F}`]: Get<F, Single>;
} & {
  readonly [F in (typeof vectors)[number] as `get${F}Array`]: Get<F, NumberVector, Encoded<F>>;
} & {
  readonly [F in (typeof triples)[number] as `get${F}Triple`]: Get<F, NumberVector, Triple>;
} & {
  readonly [F in (typeof lists)[number] as `get${F}ObjArray`]: Get<F, TableVector>;
};

/** What a view's accessor gives; nothing for a table without that field. */
export function ask(node: object, accessor: string, index?: number): unknown {
  const read = (node as Record<string, unknown>)[accessor];
  return typeof read === 'function' ? (read.call(node, index) ?? undefined) : undefined;
}

// Meshes are read by thousands of these calls, so the names of the accessors are put together only once.
export const asks = (accessor: string) => (node: object) => ask(node, accessor);

export function asksList(field: string): (node: object) => unknown[] | undefined {
  const list = `${field}List`;
  return node => ask(node, list) as unknown[] | undefined;
}

/** A getter by its two readings: the member of a JSON object, or what `read` takes from a view. */
export function getter(key: string, read: (node: object) => unknown): (node: unknown) => unknown {
  return node => {
    if (!node) return undefined;
    if (dataMode === DataModeType.JSON) return (node as Record<string, unknown>)[key] ?? undefined;
    return read(node);
  };
}

function triple(field: string): (node: unknown) => Triple | undefined {
  const read = asks(`${field}Triple`);
  return node => {
    if (!node) return undefined;
    if (dataMode !== DataModeType.JSON) return read(node) as Triple | undefined;
    const numbers = (node as Record<string, Numbers | null | undefined>)[field];
    return numbers && numbers.length >= 3 ? [numbers[0] ?? 0, numbers[1] ?? 0, numbers[2] ?? 0] : undefined;
  };
}

export const getters = Object.fromEntries([
  ...singles.map(field => [`get${field}`, getter(field, asks(field))]),
  ...vectors.map(field => [`get${field}Array`, getter(field, asks(`${field}Array`))]),
  ...triples.map(field => [`get${field}Triple`, triple(field)]),
  ...lists.map(field => [`get${field}ObjArray`, getter(field, asksList(field))]),
]) as Getters;
