// Requests outlive the screens that sent them. Whatever changes the user's state after an await
// asks first whether the same sign-in still holds.
import { watch } from './watch.ts';

let generation = 0;
const cleaners: (() => void)[] = [];

export const userSession = {
  /** Answers that are still on their way are ignored from now on, and whatever was kept for the user is deleted. */
  end(): void {
    generation += 1;
    for (const clear of cleaners)
      try {
        clear();
      } catch (error) {
        console.error('sign-out', error);
      }
  },

  /** For modules that keep something of the user's: `clear` empties it whenever a session ends. */
  onEnd(clear: () => void): void {
    cleaners.push(clear);
  },

  /** The result says, after an await, whether the session in which `watch` was called still holds. */
  watch(): () => boolean {
    return watch(() => generation);
  },
};
