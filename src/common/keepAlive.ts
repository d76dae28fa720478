// The session cookie: the requests that bring one, and its renewal at start-up and in the background when the session
// has lapsed.

import { clearCookie } from '../platform/cookies.ts';
import { getItem } from '../platform/secureStore.ts';
import { type ApiReply, httpClient } from './httpClient.ts';
import { identityManager } from './identityManager.ts';
import { userSession } from './userSession.ts';
import { NoAnswer } from './within.ts';

const interval = 300_000;
const patience = 15_000;
let timer: ReturnType<typeof setInterval> | undefined;
let lastTick = 0;
let asking = new AbortController();

/**
 * Sends a request that signs somebody in. A newer one or a sign-out cancels it. Its late cookie would otherwise
 * replace the present session by another user's.
 */
export function askForSession<Data = unknown>(
  url: string,
  body: unknown,
  multipart = false,
): Promise<ApiReply<Data>> {
  asking.abort();
  asking = new AbortController();
  setTimeout(stop => stop.abort(), patience, asking);
  const reply = httpClient.post<ApiReply<Data>>(url, body, multipart, 'json', asking);
  reply.catch(error => {
    // A phone's own HTTP can't be cancelled, so its cookie may still arrive.
    if (error instanceof NoAnswer) error.late.then(dropStrangeSession, () => {});
  });
  return reply;
}

userSession.onEnd(() => asking.abort());

async function dropStrangeSession(): Promise<void> {
  const isSignedIn = timer !== undefined;
  const { code, data } = await httpClient.get<ApiReply<{ id: unknown }>>('/account/info');
  if (code !== 200 || (isSignedIn && data.id === identityManager.state.userId)) return;
  await clearCookie();
  if (isSignedIn) await refresh();
}

/** Whether the session lives, or could be renewed with the stored record. */
export async function renewSession(): Promise<'alive' | 'renewed' | 'lapsed'> {
  const current = userSession.watch();
  const info = await httpClient.get('/account/info');
  if (info.code === 200) return 'alive';
  const record = await getItem('login');
  if (!record || !current()) return 'lapsed';
  const { code } = await askForSession('/account/login', JSON.parse(record));
  return code === 200 ? 'renewed' : 'lapsed';
}

async function refresh(): Promise<void> {
  const current = userSession.watch();
  if ((await renewSession()) === 'renewed' && current()) await identityManager.getUserInfo();
}

function tick(): void {
  lastTick = Date.now();
  refresh().catch(error => console.warn('keep-alive', error));
}

/** A sleeping phone stops the timer, so the session may have lapsed by the time the user is back. */
function wake(): void {
  if (document.visibilityState === 'visible' && Date.now() - lastTick >= interval) tick();
}

export function startRefreshCookieInterval(): void {
  clearRefreshCookieInterval();
  lastTick = Date.now();
  timer = setInterval(tick, interval);
  document.addEventListener('visibilitychange', wake);
}

export function clearRefreshCookieInterval(): void {
  clearInterval(timer);
  timer = undefined;
  document.removeEventListener('visibilitychange', wake);
}
