import type { Vector3Like } from 'three';
import { buildersOf, KernelCommand } from '../session/hub/KernelCommand.ts';

type Flag = 0 | 1;

/** The forms of the values, by the names under which they travel. The kernel keeps elements by their topology ids. */
interface Forms {
  EntityId: string;
  EntityIds: readonly string[];
  FeatureId: number;
  FeatureIds: readonly number[];
  FeatureIndex: string | number;
  Name: string;
  PropertyName: string;
  PropertyValue: string;
  ColorVal: string;
  Opacity: number;
  IsDefault: Flag;
  IsVisible: Flag;
  ParamName: string;
  ParamIndex: number;
  DimVal: number | undefined;
  ChangeDimVal: Flag | undefined;
  FirstSnapId: string;
  FirstSnapType: number;
  FirstPickPnt: Vector3Like;
  SecondSnapId: string;
  SecondSnapType: number;
  SecondPickPnt: Vector3Like;
  FixDirection: Flag | undefined;
  DimPosition: Vector3Like | undefined;
  Direction: Vector3Like | undefined;
  Type: number | undefined;
  Axis: Vector3Like | undefined;
  LabelContent: string;
  ViewId: number | undefined;
  GapValue: number;
  ProjectId: string;
  DocumentId: string;
  VersionId: string;
}

/** What a dimension between two elements of the model is made of. */
const measured = [
  'FirstSnapId',
  'FirstSnapType',
  'FirstPickPnt',
  'SecondSnapId',
  'SecondSnapType',
  'SecondPickPnt',
  'FixDirection',
  'DimPosition',
  'Direction',
  'Type',
] as const;

const rows = buildersOf<Forms>()({
  createUserDefProperties: ['EntityId', 'PropertyName', 'PropertyValue'],
  getUserDefProperties: ['EntityId', 'PropertyName'],
  editUserDefProperties: ['EntityId', 'PropertyName', 'PropertyValue'],
  deleteUserDefProperties: ['EntityId', 'PropertyName'],
  deleteEntity: ['EntityIds'],
  renameEntity: ['EntityId', 'Name'],
  setEntityColor: ['EntityId', 'ColorVal', 'Opacity', 'IsDefault'],
  editDimensionValue: ['FeatureIndex', 'ParamName', 'ParamIndex', 'DimVal'],
  previewMeasuredDimension: [...measured, 'Axis'],
  createMeasuredDimension: [...measured, 'ChangeDimVal', 'DimVal', 'ViewId', 'Axis'],
  showHideDrivingDimension: ['FeatureIds', 'IsVisible'],
  getDimensionsByFeatureId: ['FeatureId'],
  DerivedPart: ['ProjectId', 'DocumentId', 'VersionId'],
  queryLoopGap: ['GapValue'],
  createLabel: [
    'FirstSnapId',
    'FirstSnapType',
    'FirstPickPnt',
    'SecondPickPnt',
    'LabelContent',
    'ViewId',
    'Axis',
  ],
});

/** Each of these commands is sent in a list of its own. */
const alone =
  <Values extends readonly unknown[]>(build: (...values: Values) => KernelCommand) =>
  (...values: Values) => [build(...values)];

type Named = { topoId?: string | undefined };
/** What a builder takes after its first values. */
type After<First extends readonly unknown[], All> = All extends readonly [...First, ...infer Others]
  ? Others
  : never;
const topoIdOf = (element?: Named) => element?.topoId ?? '';

export const EntityCommandBuilder = {
  /**
   * Bodies, sketches and datums ("solid") go by their topology ids, instances by their indexes. `all` takes no ids;
   * `except` means all but those named.
   */
  setEntityVisible: (
    ids: readonly (string | number)[],
    visible: Flag,
    type: 'solid' | 'instance',
    all: Flag = 0,
    except: Flag = 0,
  ) => [
    new KernelCommand('setEntityVisible', 0, {
      EntityIds: ids,
      IsVisible: visible,
      EntityType: type,
      IsAll: all,
      IsExcept: except,
    }),
  ],

  /** The value is a number, or the name of a document variable. */
  editDimensionValueInSketch: (
    dimensionId: number,
    value: { variableValue: number; variableName: string | null },
  ) => new KernelCommand('editDimensionValueInSketch', 0, { DimId: dimensionId, DimVal: value }),

  /** The kernel spells it so. */
  modifyDimensionPostionInSketch: (dimensionId: number, { x, y, z }: Vector3Like) =>
    new KernelCommand('modifyDimensionPostionInSketch', 0, { DimId: dimensionId, NewOrigin: { x, y, z } }),

  // ------------------------------------------- not called yet: for panels that change bodies and labels
  ...rows,
  deleteEntity: alone(rows.deleteEntity),
  renameEntity: alone(rows.renameEntity),
  setEntityColor: alone(rows.setEntityColor),
  derivedPart: alone(rows.DerivedPart),
  createMeasuredDimension: (
    first: Named,
    snap: number,
    pick: Vector3Like,
    second: Named | undefined,
    ...others: After<[string, number, Vector3Like, string], Parameters<typeof rows.createMeasuredDimension>>
  ) => rows.createMeasuredDimension(topoIdOf(first), snap, pick, topoIdOf(second), ...others),
  createLabel: (element: Named, ...others: After<[string], Parameters<typeof rows.createLabel>>) =>
    rows.createLabel(topoIdOf(element), ...others),
  /** The kernel finds the feature by the record's own id. */
  modifyDimensionPostion: (featureIndex: string | number, name: string, index: number, origin: Vector3Like) =>
    new KernelCommand(
      'modifyDimensionPostion',
      0,
      { FeatureIndex: featureIndex, ParamName: name, ParamIndex: index, NewOrigin: origin },
      featureIndex ? `${featureIndex}` : '',
    ),
  editLabel: ({ id, uuid }: { id: number; uuid: string }, text: string) =>
    new KernelCommand('editLabel', id, { LabelContent: text }, uuid),
};
