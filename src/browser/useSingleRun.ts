import { useCallback, useEffect, useRef } from 'react';

/**
 * For actions that ask the service: a second press while the first is under way does nothing, and a request
 * without an answer ends on the console.
 */
export function useSingleRun<Given extends unknown[]>(run: (...given: Given) => Promise<void>) {
  const latest = useRef(run);
  const busy = useRef(false);
  useEffect(() => {
    latest.current = run;
  });
  return useCallback(async (...given: Given) => {
    if (busy.current) return;
    busy.current = true;
    try {
      await latest.current(...given);
    } catch (error) {
      console.warn('no answer', error);
    } finally {
      busy.current = false;
    }
  }, []);
}
