// Takes in the short messages that co-editors send.
import { eventBus } from '../../../common/eventBus.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { listOf, type Notice, readNotice, SyncOperationType, SyncVersionType } from '../coeditors/notices.ts';
import { DocumentFactory } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import type { Place } from '../documents/openPlace.ts';
import type { HeldTopics } from '../hub/HeldTopics.ts';
import type { StompClient } from '../hub/StompClient.ts';
import { opening } from '../opening.ts';

/** All clients name a whole group in English: "All Solid". */
const groups: Record<string, string> = {
  Entity: '对象',
  Solid: '实体',
  Surface: '曲面',
  Curve: '曲线',
  Instances: '实例',
};
const inChinese = (message: string) =>
  message.replace(/All (\w+)$/, (name, group) => (groups[group] ? `全部${groups[group]}` : name));

const tip = (text: string) => eventBus.emit('setCoeditorTip', text);

/** Hears what co-editors do in a version. */
export function subscribeNotices(topics: HeldTopics, { documentId, nodeId }: Place, sessionId: string): void {
  const listen = listenerOf(topics);
  const place = `${documentId}/${nodeId}/${sessionId}`;
  listen(`/syncCommand/${place}`, ({ user = '', connectionId = '', cmdMode = '', syncOpType }) => {
    if (isOperation(syncOpType))
      eventBus.emit('coeditorSyncCommand', user, connectionId, cmdMode, syncOpType);
  });
  listen(`/syncFeature/${place}`, ({ user = '', connectionId = '', featureId, syncOpType }) => {
    if (isOperation(syncOpType))
      eventBus.emit('coeditorSyncFeature', user, connectionId, Number(featureId), syncOpType);
  });
  listen(`/syncMessage/${place}`, ({ user = '', message = '' }) => tip(user + inChinese(message)));
  listen(`/syncVersion/${documentId}/${sessionId}`, ({ user = '', name = '', syncVersionType }) =>
    tip(`${user}创建了${syncVersionType === SyncVersionType.BRANCH ? '分支' : '版本'}${name}`),
  );
}

/** Hears where co-editors are, and what they do with the project's documents. */
export function subscribeProjectNotices(topics: HeldTopics, place: string): void {
  const listen = listenerOf(topics);
  const name = (id: string) => documentController.getDocumentNameById(id);
  listen(`/syncDocumentLocation/${place}`, ({ connectionId = '', documentId = '' }) =>
    coeditorManager.locate(connectionId, documentId),
  );
  listen(`/syncCreateDocument/${place}`, ({ user = '', docInfo = '{}' }) => {
    const document = DocumentFactory.parse(JSON.parse(docInfo));
    documentController.addDocument(document);
    tip(`${user}创建了文档${document.getName()}`);
  });
  listen(`/syncDeleteDocument/${place}`, ({ user = '', documentIds }) => {
    const ids = listOf(documentIds);
    tip(`${user}删除了文档${name(ids[0] ?? '')}`);
    for (const id of ids) documentController.deleteDocumentById(id);
  });
}

/** Concerns readers, too. The service tells it without a user's name. */
export function subscribeNames(client: StompClient, place: string): void {
  client.subscribe(`/syncRenameDocument/${place}`, body => {
    const { user, documentId = '', newDocumentName, newName } = readNotice(body);
    const name = newDocumentName ?? newName ?? '';
    documentController.renameDocumentById(documentId, name);
    opening.rename(documentId, name);
    if (user) tip(`${user}重命名了文档${name}`);
  });
}

const isOperation = (type?: string): type is SyncOperationType =>
  type !== undefined && type in SyncOperationType;

const listenerOf = (topics: HeldTopics) => (destination: string, hear: (notice: Notice) => void) =>
  topics.subscribe(destination, body => hear(readNotice(body)));
