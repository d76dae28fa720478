import { useEffect } from 'react';
import { type BusEvents, eventBus } from './eventBus.ts';
import { useLatest } from './useLatest.ts';

/** Listens while the component stands and `active` holds. */
export function useBusEvent<Name extends keyof BusEvents>(
  name: Name,
  handler: (...args: BusEvents[Name]) => void,
  active = true,
): void {
  const latest = useLatest(handler);
  useEffect(() => {
    if (active) return eventBus.on(name, (...args) => latest.current(...args));
  }, [name, active, latest]);
}
