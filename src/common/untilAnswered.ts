import { isAnswer } from './httpClient.ts';
import { pause } from './pause.ts';

/**
 * Asks until the service answers, ever more rarely, because it may be down for an hour. Ends without an answer once
 * nobody waits for one.
 */
export async function untilAnswered<Answer>(
  ask: () => Promise<Answer>,
  isAwaited: () => boolean,
): Promise<Answer | undefined> {
  for (let wait = 3000; isAwaited(); wait = Math.min(2 * wait, 60_000)) {
    try {
      return await ask();
    } catch (error) {
      if (isAnswer(error)) throw error;
      console.warn('no answer', error);
    }
    await pause(wait);
  }
}
