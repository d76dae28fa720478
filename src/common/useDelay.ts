import { useCallback, useEffect, useRef } from 'react';

/** Does something later, unless the screen is gone by then. */
export function useDelay(): (milliseconds: number, action: () => void) => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const gone = useRef(false);
  useEffect(() => {
    gone.current = false;
    return () => {
      gone.current = true;
      clearTimeout(timer.current);
    };
  }, []);
  return useCallback((milliseconds, action) => {
    clearTimeout(timer.current);
    if (!gone.current) timer.current = setTimeout(action, milliseconds);
  }, []);
}
