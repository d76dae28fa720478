// What the user was doing when the system ended the app. It is stored beside his passwords and deleted when he signs
// out.
import { deleteItem, getItem, setItem } from '../platform/secureStore.ts';
import { identityManager } from './identityManager.ts';

const kinds = ['drafts', 'import'] as const;
type Kind = (typeof kinds)[number];

/** Who is signed in, as soon as the service has told it. */
function owner(): Promise<string> {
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
export async function recall(kind: Kind): Promise<string> {
  const user = await owner();
  try {
    const [owned, text] = JSON.parse((await getItem(kind)) ?? '[]');
    return owned === user ? text : '';
  } catch (error) {
    console.warn('unfinished work', error);
    return '';
  }
}

const waiting = new Map<Kind, string>();
let isStoring = false;

/**
 * Phones store slowly, so of several texts in a short time only the last is stored. An empty text deletes what was
 * kept.
 */
export async function keep(kind: Kind, text: string): Promise<void> {
  waiting.set(kind, text);
  if (isStoring) return;
  isStoring = true;
  const user = await owner();
  for (const [next, content] of waiting) {
    waiting.delete(next);
    const stored = content ? setItem(next, JSON.stringify([user, content])) : deleteItem(next);
    await stored.catch(error => console.warn('unfinished work', error));
  }
  isStoring = false;
}

export async function forgetUnfinished(): Promise<void> {
  waiting.clear();
  await Promise.all(kinds.map(deleteItem));
}
