import { eventBus } from '../common/eventBus.ts';
import { identityManager } from '../common/identityManager.ts';
import { startRefreshCookieInterval } from '../common/keepAlive.ts';
import { resumeAfterSignIn } from '../common/lapsedSession.ts';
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
  const isBack = await resumeAfterSignIn();
  keepSignedIn();
  if (!isBack) eventBus.emit('signedIn');
}

/** Loads the identity and keeps the session alive. */
export function keepSignedIn(): void {
  identityManager.learn();
  startRefreshCookieInterval();
}
