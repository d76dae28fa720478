import { userSession } from './userSession.ts';

/** Everybody who asks while the work is under way gets its answer. */
export function oneForAll<Answer>(work: () => Promise<Answer>): () => Promise<Answer> {
  let running: Promise<Answer> | undefined;
  userSession.onEnd(() => {
    running = undefined;
  });
  return () => {
    if (running) return running;
    const own = work().finally(() => {
      if (running === own) running = undefined;
    });
    running = own;
    return own;
  };
}
