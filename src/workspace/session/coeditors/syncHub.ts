// Tells the co-editors of the shown version what this user is doing. Their own notices come in by `subscribeNotices`.
import { appManager } from '../appManager.ts';
import type { Document } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { hubConnection } from '../hub/hubConnection.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';
import type { SyncOperationType } from './notices.ts';

/** The version that a notice is about. */
type Place = { projectId: string; documentId: string; mvId: string };

class SyncHub {
  /** To be kept by whoever tells of an end later: the user may have gone on to another document by then. */
  here(): Place {
    return {
      projectId: appManager.projectId,
      documentId: documentController.activeDocument?.id ?? '',
      mvId: versionController.activeNode?.id ?? '',
    };
  }

  syncCommand(cmdMode: string, syncOpType: SyncOperationType, place = this.here()): void {
    this.tell('/syncCreatingCommand', { ...place, syncOpType }, cmdMode);
  }

  /** `mateIndex` names one mate of an assembly's mate feature. */
  syncFeature(featureId: number, syncOpType: SyncOperationType, mateIndex = -1, place = this.here()): void {
    const headers = { ...place, syncOpType };
    this.tell('/syncEditingFeature', mateIndex < 0 ? headers : { ...headers, mateIndex }, String(featureId));
  }

  /** A saved change in a few words, which co-editors read behind this user's name. */
  syncMessage(message: string): void {
    this.tell('/syncMessage', { ...this.here(), message });
  }

  syncCreateDocument({ id, name, type, ...document }: Document): void {
    const { projectId, folderCode, createTime, createUserName, activeVersionId } = document;
    const record = { id, documentName: name, documentType: type, projectId, folderCode, createTime };
    const docInfo = JSON.stringify({ ...record, createUserName, activeVersionId });
    this.tell('/syncCreateDocument', { projectId, docInfo });
  }

  private tell(destination: string, headers: Record<string, string | number>, body = ''): void {
    if (projectAccessController.isWritable()) hubConnection.client?.send(destination, headers, body);
  }
}

export const syncHub = new SyncHub();
