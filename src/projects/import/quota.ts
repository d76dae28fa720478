import { formOf, httpClient } from '../../common/httpClient.ts';

export type Quota = { total: number; allowance: number };

const ask = (onlyCheck: boolean) =>
  httpClient.post<Quota>('/checkCanImportOrExportCADModel', formOf({ mode: 'import', onlyCheck }), true);

/** How often the user has imported today, and may still. */
export async function getImportQuota(): Promise<Quota> {
  const quota = await ask(true);
  if (typeof quota?.allowance !== 'number') throw new Error('the service sent no quota');
  return quota;
}

/** The service leaves it to its clients to count an import that has arrived. */
export function countImport(): void {
  ask(false).catch(error => console.warn('import not counted', error));
}
