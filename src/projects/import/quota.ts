import { formOf, httpClient } from '../../common/httpClient.ts';

export type Quota = { total: number; allowance: number };

const ask = (onlyCheck: boolean) =>
  httpClient.post<Quota>('/checkCanImportOrExportCADModel', formOf({ mode: 'import', onlyCheck }), true);

/** How many files the user has imported today, and how many more are allowed. */
export async function getImportQuota(): Promise<Quota> {
  const quota = await ask(true);
  if (typeof quota?.allowance !== 'number') throw new Error('the service sent no quota');
  return quota;
}

/** The service doesn't count imports by itself: its clients report each one that has arrived. */
export function countImport(): void {
  ask(false).catch(error => console.warn('import not counted', error));
}
