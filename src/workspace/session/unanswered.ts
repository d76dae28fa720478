// What the user has asked for and what has no answer yet. Whoever leaves a sketch or a document waits for all of it.
import { pause } from '../../common/pause.ts';

const steps = new Set<Promise<unknown>>();

export const unanswered = {
  /** Leaving waits for this. Gives the promise back. */
  add<Answer>(step: Promise<Answer>): Promise<Answer> {
    steps.add(step);
    const end = () => steps.delete(step);
    step.then(end, end);
    return step;
  },

  get isEmpty(): boolean {
    return steps.size === 0;
  },

  /** Settles once nothing is left, also of what an answer has led to: the next line of a chain, an entry in the history. */
  async settled(): Promise<void> {
    while (steps.size > 0) {
      await Promise.allSettled(steps);
      await pause(0);
    }
  },
};
