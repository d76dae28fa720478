import { eventBus } from '../../common/eventBus.ts';
import { appManager } from './appManager.ts';
import { closeWorkspace } from './closeWorkspace.ts';
import { DocumentType } from './documents/Document.ts';
import { documentController } from './documents/documentController.ts';
import { showMesh } from './documents/showMesh.ts';
import { hubConnection } from './hub/hubConnection.ts';
import { projectAccessController } from './projectAccessController.ts';
import { VersionNode } from './versions/VersionNode.ts';
import { versionController } from './versions/versionController.ts';

/**
 * Opens a document: its rights and its model are asked for side by side. The screen hears by "loadFinish" that
 * there is something to show, by "showRefreshTip" that there won't be. The result closes the workspace again.
 */
export function openWorkspace(documentId: string): () => void {
  const document = documentController.getDocumentById(documentId);
  if (!document) {
    // Somebody has deleted it: what was open before must not take its place.
    eventBus.emit('showRefreshTip');
    return closeWorkspace;
  }
  let open = true;
  documentController.setActiveDocument(document);
  projectAccessController.load(appManager.projectId);

  hubConnection.init();
  hubConnection.connect(async () => {
    try {
      const version = await versionController.getActiveVersionOfDocument(documentId);
      if (!open) return;
      if (!version?.id) throw new Error('the document has no active version');
      versionController.setActiveNode(VersionNode.build(version));
      if (document.type === DocumentType.MeshDocument)
        await showMesh(appManager.projectId, documentId, () => open);
      else await hubConnection.loadDocument(version.id, documentId);
    } catch (error) {
      if (!open) return;
      console.error('opening the document', error);
      eventBus.emit('showRefreshTip');
    }
  });
  if (document.type === DocumentType.PdfDocument) eventBus.emit('loadFinish');

  return () => {
    open = false;
    closeWorkspace();
  };
}
