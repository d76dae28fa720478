// Names a state of the open document, so that it can be found again. Not called yet: for the list of versions.
import { formOf, httpClient } from '../../../common/httpClient.ts';
import { appManager } from '../appManager.ts';
import { SyncVersionType } from '../coeditors/notices.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { openPlace } from '../documents/openPlace.ts';
import { type MicroVersionNode, VersionNode, type VersionRecord } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';

const nodeInfoOf = (name: string, description: string) =>
  JSON.stringify(VersionNode.named(name, description).toJson());

/** Names the present state of the branch. */
export async function createTag(documentId: string, name: string, description: string): Promise<void> {
  const form = formOf({
    projectId: appManager.projectId,
    curDocumentId: documentId,
    curBranchHead: openPlace().nodeId,
    nodeInfo: nodeInfoOf(name, description),
  });
  const tag = await httpClient.change<VersionRecord | null>('/createTagNode', form);
  if (!tag?.id) return;
  syncHub.syncVersion(name, SyncVersionType.VERSION);
  await versionController.reloadVersionNodes(documentId);
}

/** Names an earlier saved change. */
export async function createTagOnMvn(
  documentId: string,
  name: string,
  description: string,
  mvn: MicroVersionNode,
): Promise<void> {
  const form = formOf({
    projectId: appManager.projectId,
    documentId,
    fromNodeId: versionController.tagVersionFromNode?.id ?? '',
    nodeInfo: nodeInfoOf(name, description),
    mvId: mvn.id,
  });
  await httpClient.change('/createTagNodeOnMvn', form);
}
