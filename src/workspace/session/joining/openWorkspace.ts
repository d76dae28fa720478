import { eventBus } from '../../../common/eventBus.ts';
import { expectRecord, isAnswer, Refusal } from '../../../common/httpClient.ts';
import { noteSession } from '../../../common/lapsedSession.ts';
import { ownSession } from '../../../common/sharedSession.ts';
import { restAfter } from '../../../common/untilAnswered.ts';
import { newestOnly } from '../../../common/watch.ts';
import { shareSession } from '../../../platform/cookies.ts';
import { appManager } from '../appManager.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { currentComments } from '../comments/projectComments.ts';
import { type Document, DocumentType, hasPages } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { loadProject } from '../documents/openDocument.ts';
import { following } from '../following/following.ts';
import { disconnected, opening } from '../opening.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { VersionNode } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';
import { closeWorkspace } from './closeWorkspace.ts';
import { hubConnection } from './hubConnection.ts';
import { isReading } from './isReading.ts';
import { showMesh } from './showMesh.ts';

type IsOpen = () => boolean;
const gone = '该文档不存在';

/**
 * Opens a document of the current project: its rights and its model are asked for side by side. `opening` knows how
 * far it is. The result closes the workspace again.
 */
export function openWorkspace(documentId: string): () => void {
  let open = true;
  // The connection may break before there is something to read, or before it is known that he may only read.
  const readOn = () => {
    if (opening.state.lost === disconnected && isReading()) joinLater(() => open);
  };
  const ends = [
    eventBus.on('showRefreshTip', reason => {
      if (isReading()) joinLater(() => open);
      else opening.lose(reason);
    }),
    opening.subscribe(readOn),
    projectAccessController.subscribe(readOn),
  ];
  const known = documentController.getDocumentById(documentId);
  opening.begin(documentId, known);
  // A file may have been converted since the list was loaded.
  if (known && known.type !== DocumentType.ToConvertDocument) connect(known, () => open);
  else find(documentId, () => open);
  return () => {
    open = false;
    for (const end of ends) end();
    closeWorkspace();
  };
}

/** Loads the project first. */
async function find(documentId: string, isOpen: IsOpen): Promise<void> {
  try {
    await loadProject(appManager.projectId);
    if (!isOpen()) return;
    const document = documentController.getDocumentById(documentId);
    opening.begin(documentId, document);
    if (document) connect(document, isOpen);
    else opening.fail(gone);
  } catch (error) {
    if (isOpen()) opening.breakOff(error);
  }
}

function connect(document: Document, isOpen: IsOpen): void {
  documentController.setActiveDocument(document);
  joinHub(document, isOpen, noteSession());
  if (hasPages(document.type)) opening.finish();
}

const begin = newestOnly();
let failures = 0;

/** Who reads goes on reading without the connection, which comes back by itself. */
async function joinLater(isOpen: IsOpen): Promise<void> {
  const isNewest = begin();
  // It may have fallen silent or broken while the document was loading.
  opening.regain(disconnected);
  opening.hear(true);
  following.end(coeditorManager.isFollower() ? disconnected : '');
  coeditorManager.dispose();
  failures = hubConnection.sessionId ? 1 : failures + 1;
  await restAfter(failures);
  const { activeDocument } = documentController;
  if (activeDocument && isOpen() && isNewest()) joinHub(activeDocument, isOpen, noteSession());
}

/** The service has refused to open the document, or says nothing. */
function breakOff(error: unknown): void {
  if (isReading() && !isAnswer(error)) eventBus.emit('showRefreshTip');
  else opening.breakOff(error);
}

/**
 * A socket can't say that it was refused for a lapsed session. So it is tried once more if that could be renewed. The
 * rights are asked for again too, because nobody has any without a session.
 */
async function joinHub(document: Document, isOpen: IsOpen, revive = async () => false): Promise<void> {
  projectAccessController.load(appManager.projectId);
  hubConnection.init(async () => {
    const isWorthIt = (await revive()) && isOpen();
    if (isWorthIt) joinHub(document, isOpen);
    return isWorthIt;
  });
  await shareSession();
  try {
    await ownSession();
    if (isOpen()) hubConnection.connect(() => load(document, isOpen));
  } catch (error) {
    if (isOpen()) breakOff(error);
  }
}

/** The connection has come back to somebody who reads. */
async function catchUp(isOpen: IsOpen): Promise<void> {
  currentComments().load();
  await projectAccessController.answered;
  // Whoever may change the model by now needs it from this connection.
  if (isOpen() && !isReading()) eventBus.emit('rightsChanged', '您的权限已更改');
}

async function load({ id, type }: Document, isOpen: IsOpen): Promise<void> {
  try {
    const version = await versionController.getActiveVersionOfDocument(id);
    if (!isOpen()) return;
    if (!version?.id) {
      // Somebody may have deleted it meanwhile.
      await loadProject(appManager.projectId);
      if (!isOpen()) return;
      if (!documentController.getDocumentById(id)) return opening.fail(gone);
      throw new Refusal(expectRecord(version)?.message);
    }
    if (opening.state.phase === 'shown' && !hasPages(type)) return await catchUp(isOpen);
    versionController.setActiveNode(VersionNode.build(version));
    if (type !== DocumentType.MeshDocument) return await hubConnection.loadDocument(version.id, id);
    await showMesh(appManager.projectId, id, isOpen);
  } catch (error) {
    if (isOpen()) breakOff(error);
  }
}
