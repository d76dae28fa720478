import { identityManager } from '../common/identityManager.ts';
import { startRefreshCookieInterval } from '../common/keepAlive.ts';
import { resumeSession } from '../common/lapsedSession.ts';
import { navigation } from '../common/navigation.ts';
import { markSignedIn } from '../platform/cookies.ts';
import { deleteItem, setItem } from '../platform/secureStore.ts';
import type { SignInRecord } from './signIn.ts';

/** After every sign-in by hand: keeps the record, where there is one, and goes on as a signed-in user. */
export async function finishSignIn(record?: SignInRecord): Promise<void> {
  try {
    if (record) await setItem('login', JSON.stringify(record));
    await deleteItem('thirdToken');
  } catch (error) {
    console.error('sign-in record', error);
  }
  if (await resumeSession()) keepSignedIn();
  else enterHome();
}

/** Leaves `Home` as the only screen of a signed-in user. */
export function enterHome(): void {
  keepSignedIn();
  navigation.reset('Home');
}

/** Loads the identity and keeps the session alive. */
export function keepSignedIn(): void {
  markSignedIn();
  identityManager.getUserInfo().catch(error => console.warn('identity', error));
  startRefreshCookieInterval();
}
