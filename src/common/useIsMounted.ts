import { useCallback, useEffect, useRef } from 'react';

/** For answers that may come when the component has gone: the result tells whether it is still there. */
export function useIsMounted(): () => boolean {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return useCallback(() => isMounted.current, []);
}
