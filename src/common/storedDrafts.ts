// What the user was writing when the system ended the app. It is stored beside his passwords and deleted when he signs
// out.
import { deleteItem, getItem, setItem } from '../platform/secureStore.ts';
import { identityManager } from './identityManager.ts';

const place = 'drafts';

/** Empty when this user has left nothing, or nothing that can be read. */
export async function recallDrafts(): Promise<string> {
  const user = await identityManager.awaitUserId();
  try {
    const [owned, text] = JSON.parse((await getItem(place)) ?? '[]');
    return owned === user ? text : '';
  } catch (error) {
    console.warn('drafts', error);
    return '';
  }
}

let waiting: string | undefined;
let isStoring = false;

/**
 * Phones store slowly, so of several texts in a short time only the last is stored. An empty text deletes what was
 * kept.
 */
export async function storeDrafts(text: string): Promise<void> {
  waiting = text;
  if (isStoring) return;
  isStoring = true;
  const user = await identityManager.awaitUserId();
  while (waiting !== undefined) {
    const content = waiting;
    waiting = undefined;
    const stored = content ? setItem(place, JSON.stringify([user, content])) : deleteItem(place);
    await stored.catch(error => console.warn('drafts', error));
  }
  isStoring = false;
}

export async function forgetDrafts(): Promise<void> {
  waiting = undefined;
  await deleteItem(place);
}
