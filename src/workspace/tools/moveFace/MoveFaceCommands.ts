import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';

type Ids = readonly ElementInfo['id'][];

export const MoveFaceCommands = {
  initMoveFace: (feature: number) => [new KernelCommand('initMoveFace', feature)],
  /** For a new feature the id is 0. */
  previewMoveFace: (feature: number, faces: Ids, transform: readonly number[]) => [
    new KernelCommand('previewMoveFace', feature, { MoveFaces: faces, TransformMatrix: transform }),
  ],
  createMoveFace: (faces: Ids, transform: readonly number[]) => [
    new KernelCommand('createMoveFace', 0, { MoveFaces: faces, TransformMatrix: transform }),
  ],
  editMoveFace: ({ id, uuid }: Feature, faces: Ids, transform: readonly number[]) => [
    new KernelCommand('editMoveFace', id, { MoveFaces: faces, TransformMatrix: transform }, uuid ?? ''),
  ],
};
