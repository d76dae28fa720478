/** Waits for the browser's database. `upgrade` makes the tables of a new one. */
export function answer<Result>(
  request: IDBRequest<Result> | IDBOpenDBRequest,
  upgrade?: (database: IDBDatabase) => void,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    if (upgrade) (request as IDBOpenDBRequest).onupgradeneeded = () => upgrade(request.result as IDBDatabase);
    request.onsuccess = () => resolve(request.result as Result);
    request.onerror = () => reject(request.error);
  });
}
