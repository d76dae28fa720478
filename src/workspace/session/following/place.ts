import { documentController } from '../documents/documentController.ts';
import { versionController } from '../versions/versionController.ts';

/** A user can be followed only by those who have the same version of the same document open. */
export type Place = { documentId: string; nodeId: string };

export const here = (): Place => ({
  documentId: documentController.activeDocument?.id ?? '',
  nodeId: versionController.activeNode?.id ?? '',
});
