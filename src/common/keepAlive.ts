// Signs the user in again in the background when the service has let the session lapse.

import { getItem } from '../platform/secureStore.ts';
import { getUserInfo, globalStore } from './globalStore.ts';
import { httpClient } from './httpClient.ts';
import { session } from './session.ts';

const interval = 300_000;
let timer: ReturnType<typeof setInterval> | undefined;

/** Whether the session lives, or could be renewed with the stored record. */
export async function renewSession(): Promise<'alive' | 'renewed' | 'lapsed'> {
  const current = session.watch();
  const info = await httpClient.get('/account/info');
  if (info.code === 200) return 'alive';
  const record = await getItem('login');
  if (!record || !current()) return 'lapsed';
  const reply = await httpClient.post('/account/login', JSON.parse(record));
  return reply.code === 200 ? 'renewed' : 'lapsed';
}

async function refresh(): Promise<void> {
  const current = session.watch();
  if ((await renewSession()) === 'renewed' && current()) await globalStore.dispatch(getUserInfo());
}

export function startRefreshCookieInterval(): void {
  clearRefreshCookieInterval();
  timer = setInterval(() => refresh().catch(error => console.warn('keep-alive', error)), interval);
}

export function clearRefreshCookieInterval(): void {
  clearInterval(timer);
}
