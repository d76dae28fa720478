import type { Vector3Like } from 'three';
import { buildersOf, KernelCommand } from '../session/hub/KernelCommand.ts';

type Flag = 0 | 1;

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

const rows = buildersOf({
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
  (build: (...values: readonly unknown[]) => KernelCommand) =>
  (...values: readonly unknown[]) => [build(...values)];

/** The kernel keeps elements of the model by their topology ids. */
type Named = { topoId?: string | undefined };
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

  // ------------------------------------------- no screen needs these yet: they are for panels that change bodies and labels
  ...rows,
  deleteEntity: alone(rows.deleteEntity),
  renameEntity: alone(rows.renameEntity),
  setEntityColor: alone(rows.setEntityColor),
  derivedPart: alone(rows.DerivedPart),
  createMeasuredDimension: (
    first: Named,
    snap: number,
    pick: Vector3Like,
    second?: Named,
    ...others: readonly unknown[]
  ) => rows.createMeasuredDimension(topoIdOf(first), snap, pick, topoIdOf(second), ...others),
  createLabel: (element: Named, ...others: readonly unknown[]) =>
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
