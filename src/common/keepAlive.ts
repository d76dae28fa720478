// Keeps the session of a signed-in user alive: in the background, after the phone has slept, and whenever a request is
// refused.
import { guardSession } from './httpClient.ts';
import { identityManager } from './identityManager.ts';
import { noteSession, renewOrSignIn, renewSession } from './lapsedSession.ts';
import { ownSession } from './sharedSession.ts';
import { userSession } from './userSession.ts';

const interval = 300_000;
let timer: ReturnType<typeof setInterval> | undefined;
let lastTick = 0;

async function tick(): Promise<void> {
  lastTick = Date.now();
  const current = userSession.watch();
  try {
    if ((await renewSession()) === 'renewed' && current()) identityManager.learn();
  } catch (error) {
    console.warn('keep-alive', error);
  }
}

/** Another tab may have changed the session. */
const look = () => void ownSession().catch(error => console.warn('session', error));

/** A sleeping phone stops the timer, so the session may have lapsed by the time the user is back. */
function wake(): void {
  look();
  if (document.visibilityState !== 'visible' || Date.now() - lastTick < interval) return;
  lastTick = Date.now();
  renewOrSignIn().catch(error => console.warn('keep-alive', error));
}

export function startRefreshCookieInterval(): void {
  clearRefreshCookieInterval();
  lastTick = Date.now();
  timer = setInterval(tick, interval);
  document.addEventListener('visibilitychange', wake);
  addEventListener('storage', look);
  guardSession(noteSession, ownSession);
}

export function clearRefreshCookieInterval(): void {
  clearInterval(timer);
  document.removeEventListener('visibilitychange', wake);
  removeEventListener('storage', look);
  guardSession();
}
