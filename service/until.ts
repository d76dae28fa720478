import { vi } from 'vitest';

/** Waits until the check no longer throws, as long as a busy machine may need. */
export const until = <T>(check: () => T | Promise<T>): Promise<T> => vi.waitFor(check, 15_000);
