// A session that has lapsed is renewed once for everybody who was refused because of it. Where the stored record doesn't
// help, the user signs in by hand and is back where he was.
import { deleteModels } from '../platform/keptModels.ts';
import { getItem } from '../platform/secureStore.ts';
import { askForSession } from './askForSession.ts';
import { accepted, isAccepted } from './httpClient.ts';
import { identityManager } from './identityManager.ts';
import { navigation } from './navigation.ts';
import { say, unsay } from './notice.ts';
import { oneForAll } from './oneForAll.ts';
import { askWho, isSessionAlive } from './sharedSession.ts';
import { forgetDrafts } from './storedDrafts.ts';
import { untilAnswered } from './untilAnswered.ts';
import { userSession } from './userSession.ts';
import { watch } from './watch.ts';

const expired = '登录已过期，请重新登录';
type Session = 'alive' | 'renewed' | 'lapsed';

let renewals = 0;
/** After an `await` the result says whether the session is still the one from before. */
export const watchRenewals = () => watch(() => renewals);
/** There while the user is asked to sign in again. */
let goOn: ((session: Session) => void) | undefined;

/** Whether the session lives, or could be renewed with the stored record. Fails when the service doesn't say. */
export const renewSession = oneForAll(async (): Promise<Session> => {
  const current = userSession.watch();
  if (await isSessionAlive()) return 'alive';
  const record = await getItem('login');
  if (!record || goOn || !current()) return 'lapsed';
  if (!(await isAccepted(askForSession('/account/login', JSON.parse(record))))) return 'lapsed';
  renewals += 1;
  return 'renewed';
});

/** The same, but a session that can't be renewed leads to the sign-in, and the answer waits for it. */
export const renewOrSignIn = oneForAll(async (): Promise<Session> => {
  const current = userSession.watch();
  const session = await renewSession();
  if (session === 'renewed') identityManager.learn();
  return session === 'lapsed' && current() ? askUser() : session;
});

/** Call it before something is sent. What was sent before the last renewal was refused for the old session. */
export function noteSession(): () => Promise<boolean> {
  const isSame = watchRenewals();
  // What the sign-in itself asks for can be refused for its own reasons only.
  const isGuarded = goOn === undefined;
  return async () => {
    if (!isGuarded) return false;
    try {
      return !isSame() || (await renewOrSignIn()) === 'renewed';
    } catch (error) {
      console.warn('session', error);
      return false;
    }
  };
}

/**
 * After a sign-in by hand: whether it was the user who was asked for it. He is back where he was then. To anybody else
 * nothing of him is left.
 */
export async function resumeAfterSignIn(): Promise<boolean> {
  if (!goOn) return false;
  // A lost answer says nothing about who has signed in.
  const who = await untilAnswered(() => accepted(askWho()), userSession.watch());
  if (who?.id !== identityManager.state.userId) {
    userSession.end();
    identityManager.logout();
    if (who) identityManager.know(who);
    const forgotten = Promise.all([forgetDrafts(), deleteModels()]);
    await forgotten.catch(error => console.error('the former user', error));
    return false;
  }
  renewals += 1;
  navigation.resume();
  goOn?.('renewed');
  goOn = undefined;
  return true;
}

function askUser(): Promise<Session> {
  navigation.interrupt('Login');
  say(expired);
  return new Promise(resolve => {
    goOn = resolve;
  });
}

userSession.onEnd(() => {
  unsay(expired);
  goOn?.('lapsed');
  goOn = undefined;
});
