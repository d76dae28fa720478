// What a user reads of an upload that has ended with its tab. Somebody else may sign in before he is back, so it stays when
// he signs out, and nobody else is shown it.
import { identityManager } from '../../common/identityManager.ts';
import { say } from '../../common/notice.ts';
import { deleteItem, getItem, setItem } from '../../platform/secureStore.ts';
import { inSight, isUnderWay } from '../../platform/tabs.ts';

const placeOf = (user: string | number) => `upload.${user}`;
const warn = (error: unknown) => console.warn('upload', error);

let storing: Promise<unknown> = Promise.resolve();

/** Phones store slowly, so each text waits for the one before. An empty one deletes it. */
function keep(place: string, text: string): void {
  storing = storing.then(() => (text ? setItem(place, text) : deleteItem(place))).catch(warn);
}

/** Writes down what the user who is signed in now has to know, also when he has signed out since. */
export function noteOfUser(): (text: string) => void {
  const place = placeOf(identityManager.state.userId);
  return text => keep(place, text);
}

export const uploadInSight = (upload: () => Promise<void>) => inSight('upload', upload);

/** Tells the user once, unless the upload goes on in another tab. */
export async function tellOfBrokenUpload(): Promise<void> {
  const place = placeOf(await identityManager.awaitUserId());
  if (await isUnderWay('upload')) return;
  const text = await getItem(place).catch(warn);
  if (!text) return;
  say(text);
  keep(place, '');
}
