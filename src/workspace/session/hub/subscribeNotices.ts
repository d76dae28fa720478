// What co-editors tell in passing.
import { eventBus } from '../../../common/eventBus.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import type { SyncOperationType } from '../coeditors/notices.ts';
import { DocumentFactory } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import type { StompClient, Subscription } from './StompClient.ts';

/** What every notice says of its sender. */
type Notice = { user: string; connectionId: string };
type Operation = Notice & { syncOpType: SyncOperationType };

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

/** Hears what co-editors do in the version that `place` names. */
export function subscribeNotices(client: StompClient, place: string): Subscription[] {
  const listen = listener(client, place);
  return [
    listen<Operation & { cmdMode: string }>('syncCommand', ({ user, connectionId, cmdMode, syncOpType }) =>
      eventBus.emit('coeditorSyncCommand', user, connectionId, cmdMode, syncOpType),
    ),
    listen<Operation & { featureId: string }>(
      'syncFeature',
      ({ user, connectionId, featureId, syncOpType }) =>
        eventBus.emit('coeditorSyncFeature', user, connectionId, Number(featureId), syncOpType),
    ),
    listen<Notice & { message: string }>('syncMessage', ({ user, message }) =>
      tip(user + inChinese(message)),
    ),
  ];
}

/** Hears where co-editors are, and what they do with the project's documents. */
export function subscribeProjectNotices(client: StompClient, place: string): void {
  const listen = listener(client, place);
  const name = (id: string) => documentController.getDocumentNameById(id);
  listen<Notice & { documentId: string }>('syncDocumentLocation', ({ connectionId, documentId }) =>
    coeditorManager.locate(connectionId, documentId),
  );
  listen<Notice & { docInfo: string }>('syncCreateDocument', ({ user, docInfo }) => {
    const document = DocumentFactory.parse(JSON.parse(docInfo));
    documentController.addDocument(document);
    tip(`${user}创建了文档${document.getName()}`);
  });
  listen<Notice & { documentIds: unknown }>('syncDeleteDocument', ({ user, documentIds }) => {
    const ids = listOf(documentIds);
    tip(`${user}删除了文档${name(ids[0] ?? '')}`);
    for (const id of ids) documentController.deleteDocumentById(id);
  });
  type Renaming = Notice & { documentId: string; newDocumentName?: string; newName?: string };
  listen<Renaming>('syncRenameDocument', ({ user, documentId, newDocumentName, newName = '' }) => {
    documentController.renameDocumentById(documentId, newDocumentName ?? newName);
    tip(`${user}重命名了文档${name(documentId)}`);
  });
}

const listener =
  (client: StompClient, place: string) =>
  <Told extends Notice>(name: string, hear: (notice: Told) => void) =>
    client.subscribe(`/${name}/${place}`, body => hear(JSON.parse(new TextDecoder().decode(body))));

/** A list that has travelled in a header may still be a text. */
function listOf(ids: unknown): string[] {
  if (Array.isArray(ids)) return ids.map(String);
  const text = String(ids);
  return text.startsWith('[') ? listOf(JSON.parse(text)) : text.split(',');
}
