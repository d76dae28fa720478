import { useLayoutEffect, useRef, useState } from 'react';
import { Refusal } from './httpClient.ts';
import { reasonOf, say } from './notice.ts';
import { userSession } from './userSession.ts';

/** Does what a press asks for. If that fails, the user reads why. Somebody who has signed in since reads nothing. */
export async function attempt(action: () => unknown): Promise<void> {
  const current = userSession.watch();
  try {
    await action();
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(error);
    if (current()) say(reasonOf(error));
  }
}

/**
 * For a button that asks the service: `press` runs `action` once at a time and tells of a failure. `busy` is true until
 * the action has ended, and belongs into the button's `aria-busy`, which gives it its look.
 */
export function useAttempt<Given extends unknown[]>(
  action: (...given: Given) => unknown,
): [press: (...given: Given) => Promise<void>, busy: boolean] {
  const running = useRef(false);
  const [shown, show] = useState({ busy: false });
  // A dialog that the action has closed can be pressed until the next picture, and would do everything twice.
  useLayoutEffect(() => {
    running.current = shown.busy;
  }, [shown]);
  async function press(...given: Given) {
    if (running.current) return;
    running.current = true;
    show({ busy: true });
    await attempt(() => action(...given));
    show({ busy: false });
  }
  return [press, shown.busy];
}
