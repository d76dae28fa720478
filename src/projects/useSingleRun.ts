import { useCallback, useRef } from 'react';
import { useLatest } from '../common/useLatest.ts';

/**
 * For actions that ask the service: a second press while the first is under way does nothing, and a request
 * without an answer ends on the console.
 */
export function useSingleRun<Given extends unknown[]>(run: (...given: Given) => Promise<void>) {
  const latest = useLatest(run);
  const busy = useRef(false);
  return useCallback(
    async (...given: Given) => {
      if (busy.current) return;
      busy.current = true;
      try {
        await latest.current(...given);
      } catch (error) {
        console.warn('no answer', error);
      } finally {
        busy.current = false;
      }
    },
    [latest],
  );
}
