// The tabs of a browser share one session. Whoever signs in in one of them takes it from the others, and whatever these
// ask for would reach his account. So a tab asks for nothing while somebody signs in, and afterwards for nothing before
// the service has said that the session is still its user's.
import { keepInCookie, readCookie } from '../platform/cookies.ts';
import { type ApiReply, isAccepted, SessionEnded } from './httpClient.ts';
import { type AccountInfo, identityManager } from './identityManager.ts';
import { oneForAll } from './oneForAll.ts';
import { pause } from './pause.ts';
import { get } from './request.ts';
import { startAnew } from './startAnew.ts';
import { userSession } from './userSession.ts';

const key = 'volmera.session';
const signedOut = 'signed out';

/** What the tabs tell each other of the session, such as "0.42" or "1766700000000 signed out". */
const read = () => globalThis.localStorage?.getItem(key) ?? readCookie(key) ?? olderText();
/** The oldest versions kept nothing but that somebody had signed out. */
const olderText = () => (globalThis.localStorage?.getItem('volmera.signedOut') ? signedOut : '');

type Standing = {
  /** Each change of the session replaces it. */
  mark: string;
  /** While somebody signs in: the time by which he has an answer or none, because his tab may be closed before. */
  changesUntil: number;
};

/** Tabs that still run an older version may have put several times before the mark. The first is the newest. */
function standing(): Standing {
  const [, until, mark = ''] = /^(?:(\d+) )?(?:\d+ )*(.*)$/.exec(read()) ?? [];
  return { mark, changesUntil: Number(until ?? 0) };
}

const isChanging = () => standing().changesUntil > Date.now();

function write(text: string): void {
  try {
    globalThis.localStorage?.setItem(key, text);
  } catch (error) {
    console.warn('session mark', error);
    // With full storage, too, somebody can sign in and out. The other tabs find it out when they next look.
    localStorage.removeItem(key);
    keepInCookie(key, text);
  }
}

/** What stood there when the session was last known to be this tab's. */
let own = '';

/** Pages can't delete every cookie. The mark keeps the app from using the session of a user who has signed out. */
export const isSignedOut = () => standing().mark === signedOut;
export const markSignedOut = async () => write(signedOut);

/** `signIn` sends what signs somebody in, and has an answer or gives up within `patience` milliseconds. */
export async function changeSession<Data>(
  patience: number,
  signIn: () => Promise<ApiReply<Data>>,
): Promise<ApiReply<Data>> {
  const before = read();
  const during = `${Date.now() + patience} ${standing().mark}`;
  write(during);
  const reply = await signIn().catch(error => {
    // The answer may have brought a session all the same, but nobody takes it for the one of a user who has signed out.
    if (read() === during) write(isSignedOut() ? signedOut : String(Math.random()));
    throw error;
  });
  if (reply.code === 200) write(String(Math.random()));
  else if (read() === during) write(before);
  if (identityManager.state.userId === '') own = read();
  return reply;
}

/** Whom the session belongs to, as the service says. */
export async function askWho(): Promise<ApiReply<AccountInfo>> {
  const ask = () => get<ApiReply<AccountInfo>>('/account/info');
  const reply = await ask();
  if (reply.code < 500) return reply;
  // A service in trouble refuses everything for a moment. That is no reason to sign in again.
  await pause(3000);
  return ask();
}

/** Whether the session lives. A tab in which it is another user's starts anew. */
export async function isSessionAlive(): Promise<boolean> {
  const current = userSession.watch();
  const asked = read();
  const before = identityManager.state;
  const who = askWho();
  if (!(await isAccepted(who))) return false;
  if (!current()) return true;
  identityManager.know((await who).data, before);
  // A tab that starts anew goes on for a moment.
  if (current()) own = asked;
  return true;
}

/** Gives what stood there when it asked. */
const findOwner = oneForAll(async () => {
  const current = userSession.watch();
  while (current() && isChanging()) await pause(50);
  // He has signed out in this tab, which shows the sign-in already.
  if (!current()) throw new SessionEnded('the user has signed out');
  const asked = read();
  // A tab that doesn't know its user yet could take anybody for him.
  if (isSignedOut() || identityManager.state.userId === '') startAnew();
  else await isSessionAlive();
  if (!current()) throw new SessionEnded('the session is another one');
  return asked;
});

/** For what goes out while the page closes, when nothing can be waited for. */
export const isOwnSession = () => !isChanging() && read() === own;

/**
 * For whatever goes out with the session: waits until that is known to be this tab's user's, or nobody's. It may have
 * lapsed.
 */
export async function ownSession(): Promise<void> {
  while (!isOwnSession()) if ((await findOwner()) === read()) return;
}
