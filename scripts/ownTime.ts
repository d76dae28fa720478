import { readFileSync } from 'node:fs';

/**
 * Milliseconds that this thread has had a processor. Unlike the clock it says the same while others use the machine. Only
 * Linux counts each thread; elsewhere V8's helpers count as well. It goes on in steps of some milliseconds, so what is
 * measured should take a hundred.
 */
export function ownTime(): number {
  try {
    return Number(readFileSync('/proc/thread-self/schedstat', 'utf8').split(' ')[0]) / 1e6;
  } catch {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  }
}

/** What the work takes of it, without the garbage of what came before. */
export function timeOf(work: () => unknown): number {
  globalThis.gc?.();
  const start = ownTime();
  work();
  return ownTime() - start;
}

/**
 * The shortest time that each measurement gives. They take turns, so whatever else the machine does slows all alike, and the
 * best round least.
 */
export function bestTimes(rounds: number, measurements: readonly (() => number)[]): number[] {
  const times = Array.from({ length: rounds }, () => measurements.map(measure => measure()));
  if (process.env.VERBOSE) console.log(times);
  return measurements.map((_, i) => Math.min(...times.map(round => round[i] ?? 0)));
}
