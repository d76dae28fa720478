import type { Manner } from './request.ts';
import { within } from './within.ts';

/** In milliseconds: how long to wait for each question before it is asked once more. */
const waits = [3000, 3000, 3000, 6000, 15_000] as const;
const whole = waits.reduce((sum, wait) => sum + wait, 0);

/**
 * Asks anew while no answer comes: after sleep, browsers send requests over connections that are dead without knowing, and
 * each one that is given up makes them try another. The first question runs on beside the others, because the service may
 * only be slow. More would not fit: a browser opens six connections to a host, and dead ones count.
 */
export async function insist<Answer>(ask: (manner: Manner) => Promise<Answer>): Promise<Answer> {
  const asked: AbortController[] = [];
  let isOver = false;
  const send = (patience: number) => {
    const stop = new AbortController();
    asked.push(stop);
    return ask({ patience, stop });
  };
  const [wait, ...others] = waits;
  const first = send(whole);
  const again = async () => {
    let latest = within(wait, first);
    for (const patience of others)
      try {
        return await latest;
      } catch (error) {
        if (isOver) throw error;
        latest = send(patience);
      }
    return latest;
  };
  const later = again();
  try {
    return await Promise.race([first.catch(() => later), later]);
  } finally {
    isOver = true;
    for (const stop of asked) stop.abort();
  }
}
