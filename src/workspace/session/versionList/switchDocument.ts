// Puts another document, version or saved change in the place of the one that the workspace shows. The screen goes
// back to its loading state, so that the next model gets a 3D view of its own. Not called yet: for the list
// of versions.
import { accepted, formOf, httpClient, Refusal } from '../../../common/httpClient.ts';
import { newestOnly, watch } from '../../../common/watch.ts';
import { disposeWorkspace } from '../../scene/workspaceLife.ts';
import { appManager } from '../appManager.ts';
import { SyncVersionType } from '../coeditors/notices.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { type Document, DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { hubConnection } from '../joining/hubConnection.ts';
import { opening } from '../opening.ts';
import { type MicroVersionNode, VersionNode, type VersionRecord } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';

export async function switchWorkspace(document: Document | undefined, nodeId = ''): Promise<void> {
  const left = documentController.activeDocument;
  if (!document || document.id === left?.id) return;
  if (document.type === DocumentType.FolderDocument) return documentController.buildShownList(document.id);
  const onlyHere: readonly DocumentType[] = [DocumentType.PdfDocument, DocumentType.MeshDocument];
  if (onlyHere.includes(document.type) || documentController.loadingInProgress) return;
  const isCurrent = leave(document.id);
  documentController.loadingInProgress = true;
  documentController.setActiveDocument(document);
  documentController.setActiveFolderByActiveDocument();
  versionController.leaveNode();
  try {
    // Finds the version first: without it this user could neither hear of its changes nor tell his followers.
    const version = await findVersion(document.id, nodeId);
    if (!isCurrent()) return;
    versionController.setActiveNode(version);
    await hubConnection.loadDocument(version.id, document.id, left?.id, left?.activeVersionId);
  } catch (error) {
    if (!isCurrent()) return;
    documentController.loadingInProgress = false;
    opening.breakOff(error);
  }
}

/** Without a node's id the document opens at its active version. */
async function findVersion(documentId: string, nodeId: string): Promise<VersionNode> {
  const version = nodeId
    ? await accepted(versionController.getVersionNode(nodeId))
    : await versionController.getActiveVersionOfDocument(documentId);
  if (!version?.id) throw new Refusal(version?.message);
  return VersionNode.build(version);
}

export function switchVersionNode(node: VersionNode): void {
  const isCurrent = leave(node.documentId);
  versionController.leaveNode();
  versionController.setActiveNode(node);
  load(node, isCurrent);
}

/** A saved change can only be looked at: the branch's node stays the active one. */
export function switchMicroversionNode(mvn: MicroVersionNode): void {
  const isCurrent = leave(mvn.documentId);
  versionController.setActiveNode(mvn);
  load(mvn, isCurrent);
}

/** The new branch becomes what the workspace shows. */
export async function createBranch(
  documentId: string,
  name: string,
  description: string,
  fromNode: VersionNode,
): Promise<void> {
  const form = formOf({
    projectId: appManager.projectId,
    documentId,
    fromNodeId: fromNode.id,
    nodeInfo: JSON.stringify(VersionNode.named(name, description).toJson()),
  });
  const record = await httpClient.change<VersionRecord | null>('/createBranch', form);
  if (!record?.id) return;
  const head = VersionNode.build(record);
  syncHub.syncVersion(name, SyncVersionType.BRANCH);
  versionController.addBranch(head);
  switchVersionNode(head);
  versionController.ctxSelectedNode = null;
  await versionController.reloadVersionNodes(documentId);
}

const begin = newestOnly();

/**
 * Closes what is shown. To be called while that is still the active one: an open sketch, for instance, is left there. The
 * result tells whether the workspace still waits for what comes next.
 */
function leave(documentId: string): () => boolean {
  const isNewest = begin();
  const isConnected = watch(() => hubConnection.client);
  disposeWorkspace();
  opening.begin(documentId, documentController.getDocumentById(documentId));
  return () => isNewest() && isConnected();
}

/** Loads after everything is closed, because what is closed may still react to its last events. */
function load({ id, documentId }: VersionNode | MicroVersionNode, isCurrent: () => boolean): void {
  setTimeout(() => {
    if (isCurrent()) hubConnection.loadDocument(id, documentId, '', '', versionController.nodeEditable());
  }, 1);
}
