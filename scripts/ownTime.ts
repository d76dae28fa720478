import { readFileSync } from 'node:fs';

/**
 * Milliseconds that this thread has had a processor. Unlike the clock it says the same while others use the machine. Only
 * Linux counts each thread; elsewhere V8's helpers count as well.
 */
export function ownTime(): number {
  try {
    return Number(readFileSync('/proc/thread-self/schedstat', 'utf8').split(' ')[0]) / 1e6;
  } catch {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  }
}
