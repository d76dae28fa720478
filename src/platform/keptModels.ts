// The models of saved versions that stay on the device. Nothing here belongs to the workspace, because whoever signs out
// empties it without having opened a document.
import { answer } from './database.ts';

/** `id` names the version: a newer model takes the place of the older one. */
export type KeptModel = { id: string; mvId: string; refMd5: string; data: Uint8Array<ArrayBuffer> };

const name = 'localDB';
/** Raise it when the form of the rows changes: those of older versions are then deleted. */
const version = 5;
const table = 'documents';

export const findModel = (id: string) => run<KeptModel | undefined>('readonly', models => models.get(id));
export const keepModel = (model: KeptModel) => run('readwrite', models => models.put(model));
export const deleteModels = () => run('readwrite', models => models.clear());

async function run<Result = unknown>(
  mode: IDBTransactionMode,
  ask: (models: IDBObjectStore) => IDBRequest,
): Promise<Result> {
  const database = await answer<IDBDatabase>(indexedDB.open(name, version), opened => {
    if (opened.objectStoreNames.contains(table)) opened.deleteObjectStore(table);
    opened.createObjectStore(table, { keyPath: 'id' });
  });
  try {
    return await answer<Result>(ask(database.transaction(table, mode).objectStore(table)));
  } finally {
    database.close();
  }
}
