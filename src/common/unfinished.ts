// What the user was writing when the system ended the app. It is stored beside his passwords and deleted when he signs
// out.
import { deleteItem, getItem, setItem } from '../platform/secureStore.ts';
import { identityManager } from './identityManager.ts';

const place = 'drafts';

/** Who is signed in, as soon as the service has told it. */
export function owner(): Promise<string> {
  return new Promise(resolve => {
    const look = () => {
      const { userId } = identityManager.state;
      if (userId === '') return;
      endLooking();
      resolve(String(userId));
    };
    const endLooking = identityManager.subscribe(look);
    look();
  });
}

/** Empty when this user has left nothing, or nothing that can be read. */
export async function recall(): Promise<string> {
  const user = await owner();
  try {
    const [owned, text] = JSON.parse((await getItem(place)) ?? '[]');
    return owned === user ? text : '';
  } catch (error) {
    console.warn('unfinished work', error);
    return '';
  }
}

let waiting: string | undefined;
let isStoring = false;

/**
 * Phones store slowly, so of several texts in a short time only the last is stored. An empty text deletes what was
 * kept.
 */
export async function keep(text: string): Promise<void> {
  waiting = text;
  if (isStoring) return;
  isStoring = true;
  const user = await owner();
  while (waiting !== undefined) {
    const content = waiting;
    waiting = undefined;
    const stored = content ? setItem(place, JSON.stringify([user, content])) : deleteItem(place);
    await stored.catch(error => console.warn('unfinished work', error));
  }
  isStoring = false;
}

export async function forgetUnfinished(): Promise<void> {
  waiting = undefined;
  await deleteItem(place);
}
