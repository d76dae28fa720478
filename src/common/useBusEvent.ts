import { useEffect } from 'react';
import { eventBus } from './eventBus.ts';
import { useLatest } from './useLatest.ts';

/** Listens while the component stands and `active` holds; other listeners of the same notice stay. */
// biome-ignore lint/suspicious/noExplicitAny: each notice has its own arguments
export function useBusEvent(name: string, handler: (...args: any[]) => void, active = true): void {
  const latest = useLatest(handler);
  useEffect(() => {
    if (!active) return;
    const id = eventBus.on(name, (...args) => latest.current(...args));
    return () => eventBus.off(name, id);
  }, [name, active, latest]);
}
