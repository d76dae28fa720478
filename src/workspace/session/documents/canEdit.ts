import { useLive } from '../../../common/LiveState.ts';
import { appManager } from '../appManager.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';

/** The user may change the project, and the open version can be changed. */
export const canEdit = () => projectAccessController.isWritable() && versionController.nodeEditable();

export function useCanEdit(): boolean {
  useLive(appManager);
  useLive(projectAccessController);
  useLive(versionController);
  return canEdit();
}
