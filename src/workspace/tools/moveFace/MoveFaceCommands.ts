import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';

type Ids = readonly ElementInfo['id'][];

const config = (MoveFaces: Ids, TransformMatrix: readonly number[]) =>
  JSON.stringify({ MoveFaces, TransformMatrix });

export const MoveFaceCommands = {
  initMoveFace: (feature: number) => [new KernelCommand('initMoveFace', feature)],
  /** For a new feature the id is 0. */
  previewMoveFace: (feature: number, faces: Ids, transform: readonly number[]) => [
    new KernelCommand('previewMoveFace', feature, config(faces, transform)),
  ],
  createMoveFace: (faces: Ids, transform: readonly number[]) => [
    new KernelCommand('createMoveFace', 0, config(faces, transform)),
  ],
  editMoveFace: ({ id, uuid }: Feature, faces: Ids, transform: readonly number[]) => [
    new KernelCommand('editMoveFace', id, config(faces, transform), uuid ?? ''),
  ],
};
