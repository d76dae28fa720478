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
 * The time that each measurement gives in a quiet moment. They take turns, so whatever else the machine does slows all
 * alike. A quarter of the rounds are quicker still, because the very best one is luck.
 */
export function quietTimes(rounds: number, measurements: readonly (() => number)[]): number[] {
  const times = Array.from({ length: rounds }, () => measurements.map(measure => measure()));
  if (process.env.VERBOSE) console.log(times);
  return measurements.map(
    (_, i) => times.map(round => round[i] ?? 0).sort((a, b) => a - b)[Math.floor(rounds / 4)] ?? 0,
  );
}
