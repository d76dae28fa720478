import { getUserInfo, globalStore } from '../common/globalStore.ts';
import { startRefreshCookieInterval } from '../common/keepAlive.ts';
import { navigation } from '../common/navigation.ts';
import { deleteItem, setItem } from '../platform/secureStore.ts';

/** What signs the user in again when the session has lapsed. Only a password sign-in leaves one. */
export type SignInRecord = { username: string; encryptPassword: string };

/** After every sign-in by hand: keeps or forgets the stored record, then goes on as a signed-in user. */
export async function finishSignIn(record?: SignInRecord): Promise<void> {
  try {
    if (record) await setItem('login', JSON.stringify(record));
    // The record of whoever signed in before would bring that user back when the session lapses.
    else await deleteItem('login');
  } catch (error) {
    console.error('sign-in record', error);
  }
  enterHome();
}

/** Loads the identity, keeps the session alive and leaves `Home` as the only screen. */
export function enterHome(): void {
  globalStore.dispatch(getUserInfo()).catch(error => console.warn('identity', error));
  startRefreshCookieInterval();
  navigation.reset('Home');
}
