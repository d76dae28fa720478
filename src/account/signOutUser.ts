import { identityManager } from '../common/identityManager.ts';
import { clearRefreshCookieInterval } from '../common/keepAlive.ts';
import { markSignedOut } from '../common/sharedSession.ts';
import { forgetDrafts } from '../common/storedDrafts.ts';
import { userSession } from '../common/userSession.ts';
import { clearCookie } from '../platform/cookies.ts';
import { deleteModels } from '../platform/keptModels.ts';
import { deleteItem, setItem } from '../platform/secureStore.ts';
import { clearWebView } from '../platform/webView.ts';

/** Leaves nothing of the user to the next one. Answers that are still under way change nothing any more. */
export async function signOutUser(): Promise<void> {
  userSession.end();
  clearRefreshCookieInterval();
  identityManager.logout();
  // Each deletes for itself: on a full device some of them fail.
  const steps = [
    forgetRecord(),
    deleteItem('thirdToken'),
    forgetDrafts(),
    deleteModels(),
    clearCookie(),
    // With full storage this is a cookie, too.
    markSignedOut(),
    clearWebView(),
  ];
  for (const step of await Promise.allSettled(steps))
    if (step.status === 'rejected') console.error('sign-out', step.reason);
}

/** Makes sure that the stored record signs nobody in any more, even when the phone fails to delete it. */
export async function forgetRecord(): Promise<void> {
  await deleteItem('login')
    .catch(() => setItem('login', ''))
    .catch(error => console.error('sign-in record', error));
}
