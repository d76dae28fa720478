import type { Vector3Like } from 'three';
import { KernelCommand } from '../session/hub/KernelCommand.ts';

type Flag = 0 | 1;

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
};
