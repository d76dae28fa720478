import { versionController } from '../versions/versionController.ts';
import { documentController } from './documentController.ts';

/** A version of a document. Whoever sees what another one does has the same place open. */
export type Place = { documentId: string; nodeId: string };

/** What the workspace shows. Texts are empty while nothing is open. */
export const openPlace = (): Place => ({
  documentId: documentController.activeDocument?.id ?? '',
  nodeId: versionController.activeNode?.id ?? '',
});
