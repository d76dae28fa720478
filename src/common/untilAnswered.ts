import { isAnswer } from './httpClient.ts';
import { oneForAll } from './oneForAll.ts';
import { pause } from './pause.ts';

/** Settles when the device has a network again. */
const reception = oneForAll(
  () => new Promise(resolve => globalThis.addEventListener?.('online', resolve, { once: true })),
);

/** Waits before the service is asked again, ever longer, because it may be down for an hour. New reception ends the wait. */
export const restAfter = (failures: number) =>
  Promise.race([pause(Math.min(1500 * 2 ** failures, 60_000)), reception()]);

/** Asks until the service answers. Ends without an answer once nobody waits for one. */
export async function untilAnswered<Answer>(
  ask: () => Promise<Answer>,
  isAwaited: () => boolean,
): Promise<Answer | undefined> {
  for (let failures = 1; isAwaited(); failures += 1) {
    try {
      return await ask();
    } catch (error) {
      if (isAnswer(error)) throw error;
      console.warn('no answer', error);
    }
    await restAfter(failures);
  }
}
