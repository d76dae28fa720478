import { getUserInfo, globalStore } from '../common/globalStore.ts';
import { startRefreshCookieInterval } from '../common/keepAlive.ts';
import { navigation } from '../common/navigation.ts';
import { markSignedIn } from '../platform/cookies.ts';
import { deleteItem, setItem } from '../platform/secureStore.ts';
import type { SignInRecord } from './signIn.ts';
import { forgetRecord } from './signOutUser.ts';

/** After every sign-in by hand: keeps the new record or forgets the old one, then goes on as a signed-in user. */
export async function finishSignIn(record?: SignInRecord): Promise<void> {
  try {
    // The record of whoever signed in before would bring that user back when the session lapses.
    await forgetRecord();
    if (record) await setItem('login', JSON.stringify(record));
    await deleteItem('thirdToken');
  } catch (error) {
    console.error('sign-in record', error);
  }
  enterHome();
}

/** Leaves `Home` as the only screen of a signed-in user. */
export function enterHome(): void {
  keepSignedIn();
  navigation.reset('Home');
}

/** Loads the identity and keeps the session alive. */
export function keepSignedIn(): void {
  markSignedIn();
  globalStore.dispatch(getUserInfo()).catch(error => console.warn('identity', error));
  startRefreshCookieInterval();
}
