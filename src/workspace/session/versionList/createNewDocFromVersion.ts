// Makes a document of its own from a version. Not called yet: for the list of versions.
import { formOf, httpClient } from '../../../common/httpClient.ts';
import { appManager } from '../appManager.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { DocumentFactory, type DocumentRecord } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import type { VersionNode } from '../versions/VersionNode.ts';

export async function createNewDocFromVersion({ id: versionId }: VersionNode): Promise<void> {
  const form = formOf({ projectId: appManager.projectId, versionId });
  const record = await httpClient.change<DocumentRecord | null>('/createDocFromVersion', form);
  if (!record?.documentName) return;
  const document = DocumentFactory.parse(record);
  documentController.addDocument(document);
  syncHub.syncCreateDocument(document);
}
