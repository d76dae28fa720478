// Signs the user in again, at start-up and in the background, when the service has let the session lapse.

import { clearCookie } from '../platform/cookies.ts';
import { getItem } from '../platform/secureStore.ts';
import { getUserInfo, globalStore } from './globalStore.ts';
import { httpClient } from './httpClient.ts';
import { userSession } from './userSession.ts';
import { within } from './within.ts';

const interval = 300_000;
const patience = 15_000;
let timer: ReturnType<typeof setInterval> | undefined;
let renewal: Promise<unknown> = Promise.resolve();

/** Whether the session lives, or could be renewed with the stored record. */
export async function renewSession(): Promise<'alive' | 'renewed' | 'lapsed'> {
  const current = userSession.watch();
  const info = await httpClient.get('/account/info');
  if (info.code === 200) return 'alive';
  const record = await getItem('login');
  if (!record || !current()) return 'lapsed';
  const reply = signInAgain(JSON.parse(record), current);
  renewal = within(patience, reply).catch(() => {});
  return (await reply) ? 'renewed' : 'lapsed';
}

async function signInAgain(record: unknown, current: () => boolean): Promise<boolean> {
  const reply = await httpClient.post('/account/login', record);
  if (current()) return reply.code === 200;
  // The user signed out meanwhile, and this reply has just set a new session cookie.
  await clearCookie();
  return false;
}

/**
 * Resolves once no renewal is under way that still has a chance. Whoever signs in waits for it: the late cookie of
 * the user before would replace the new one.
 */
export async function renewalEnded(): Promise<void> {
  await renewal;
}

async function refresh(): Promise<void> {
  const current = userSession.watch();
  if ((await renewSession()) === 'renewed' && current()) await globalStore.dispatch(getUserInfo());
}

export function startRefreshCookieInterval(): void {
  clearRefreshCookieInterval();
  timer = setInterval(() => refresh().catch(error => console.warn('keep-alive', error)), interval);
}

export function clearRefreshCookieInterval(): void {
  clearInterval(timer);
}
