// Keeps the models of saved versions on the device, as the service has sent them. They never change, but the parts of other
// documents in them may: the service tells the state of those by a digest.
import type { DataModeType } from '../../../common/dataMode.ts';
import { accepted, httpClient } from '../../../common/httpClient.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import { versionController } from '../versions/versionController.ts';

/** `id` names the version: a newer model takes the place of the older one. */
type Row = { id: string; mvId: string; refMd5: string; data: Uint8Array<ArrayBuffer> };
export type Key = Omit<Row, 'data'>;

const name = 'localDB';
/** Raise it when the form of the rows changes: those of older versions are then deleted. */
const version = 5;
const table = 'documents';

class DocumentCache {
  /** The key of a model. Gives nothing when the service can't tell the state of its parts. */
  async keyOf(documentId: string, versionId: string, mode: DataModeType): Promise<Key | undefined> {
    const mvId = versionController.getActiveNode()?.id ?? '';
    const path = `/hashOfExtRef/p/${appManager.projectId}/d/${documentId}/v/${versionId}`;
    const digest = await accepted(httpClient.get(path)).catch(warn);
    // The same model has another form in each mode.
    return digest ? { id: `${documentId} & ${versionId}`, mvId, refMd5: `${digest} ${mode}` } : undefined;
  }

  async getDocFromCache({ id, mvId, refMd5 }: Key): Promise<Row['data'] | undefined> {
    const row = await run<Row | undefined>('readonly', rows => rows.get(id)).catch(warn);
    return row?.mvId === mvId && row.refMd5 === refMd5 ? row.data : undefined;
  }

  async putDocToCache(key: Key, data: Row['data']): Promise<void> {
    // The message is a view into its frame, which would be stored whole.
    await run('readwrite', rows => rows.put({ ...key, data: data.slice() })).catch(warn);
  }

  clear(): void {
    if (globalThis.indexedDB) run('readwrite', rows => rows.clear()).catch(warn);
  }
}

/** Documents open without it, only slower. */
const warn = (error: unknown) => void console.warn('kept models', error);

async function run<Result>(
  mode: IDBTransactionMode,
  ask: (rows: IDBObjectStore) => IDBRequest,
): Promise<Result> {
  const opened = indexedDB.open(name, version);
  opened.onupgradeneeded = () => {
    const { result } = opened;
    if (result.objectStoreNames.contains(table)) result.deleteObjectStore(table);
    result.createObjectStore(table, { keyPath: 'id' });
  };
  const database = await answerTo<IDBDatabase>(opened);
  try {
    return await answerTo<Result>(ask(database.transaction(table, mode).objectStore(table)));
  } finally {
    database.close();
  }
}

const answerTo = <Result>(request: IDBRequest) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

export const documentCache = new DocumentCache();

userSession.onEnd(() => documentCache.clear());
