import { type ApiReply, formOf, httpClient, Refusal } from '../../common/httpClient.ts';

export type Quota = { total: number; allowance: number };

const ask = (onlyCheck: boolean) =>
  httpClient.post<Quota | ApiReply>(
    '/checkCanImportOrExportCADModel',
    formOf({ mode: 'import', onlyCheck }),
    true,
  );

/** How many files the user has imported today, and how many more are allowed. */
export async function getImportQuota(): Promise<Quota> {
  const reply = await ask(true);
  if ('allowance' in reply) return reply;
  throw new Refusal(reply.message);
}

/** The service doesn't count imports by itself: its clients report each one that has arrived. */
export function countImport(): void {
  ask(false).catch(error => console.warn('import not counted', error));
}
