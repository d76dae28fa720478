// Tells co-editors what this user is doing. Their own notices come in by `subscribeNotices`. The lists of the home screen
// use this too, because a document that is deleted there may reach the trash only after the user has opened another one.
import { appManager } from '../appManager.ts';
import type { Document } from '../documents/Document.ts';
import { openPlace, type Place } from '../documents/openPlace.ts';
import type { Hub } from '../hub/Hub.ts';
import { projectAccessController } from '../projectAccessController.ts';
import type { SyncOperationType, SyncVersionType } from './notices.ts';

type Headers = { projectId: string } & Record<string, string | number>;

class SyncHub {
  private hub?: Hub;

  /** To be called once for each connection. */
  connect(hub: Hub): void {
    this.hub = hub;
  }

  /** Who tells of an end names the place of the beginning: the user may have gone on to another document. */
  syncCommand(cmdMode: string, syncOpType: SyncOperationType, place = openPlace()): void {
    this.tell('/syncCreatingCommand', { ...headersOf(place), syncOpType }, cmdMode);
  }

  /** `mateIndex` names one mate of an assembly's mate feature. */
  syncFeature(featureId: number, syncOpType: SyncOperationType, mateIndex = -1, place = openPlace()): void {
    const headers = { ...headersOf(place), syncOpType };
    this.tell('/syncEditingFeature', mateIndex < 0 ? headers : { ...headers, mateIndex }, String(featureId));
  }

  /** A saved change in a few words, which co-editors read behind this user's name. */
  syncMessage(message: string): void {
    this.tell('/syncMessage', { ...headersOf(openPlace()), message });
  }

  syncCreateDocument({ id, name, type, ...document }: Document): void {
    const { projectId, folderCode, createTime, createUserName, activeVersionId } = document;
    const record = { id, documentName: name, documentType: type, projectId, folderCode, createTime };
    const docInfo = JSON.stringify({ ...record, createUserName, activeVersionId });
    this.tell('/syncCreateDocument', { projectId, docInfo });
  }

  syncDeleteDocument(documentIds: readonly string[], projectId = appManager.projectId): void {
    this.tell('/syncDeleteDocument', { projectId, documentIds: JSON.stringify(documentIds) });
  }

  syncRenameDocument(documentId: string, newName: string, projectId = appManager.projectId): void {
    this.tell('/syncRenameDocument', { projectId, documentId, newName });
  }

  /** Tells those who have the same document open. */
  syncVersion(name: string, syncVersionType: SyncVersionType): void {
    const { projectId, documentId } = headersOf(openPlace());
    this.tell('/syncVersion', { projectId, documentId, name, syncVersionType });
  }

  /** Rights and connection are those of the open project. */
  private tell(destination: string, headers: Headers, body = ''): void {
    const isHeard = headers.projectId === appManager.projectId && projectAccessController.isWritable();
    if (isHeard) this.hub?.client?.send(destination, headers, body);
  }
}

const headersOf = ({ documentId, nodeId: mvId }: Place) => ({
  projectId: appManager.projectId,
  documentId,
  mvId,
});

export const syncHub = new SyncHub();
