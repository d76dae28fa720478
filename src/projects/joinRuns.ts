/** Allows one run at a time. All calls during a run share the next one. */
export function joinRuns(run: () => Promise<void>): () => Promise<void> {
  let last = Promise.resolve();
  let waiting = false;

  function begin(): Promise<void> {
    waiting = false;
    return run();
  }
  return () => {
    if (!waiting) last = last.then(begin, begin);
    waiting = true;
    return last;
  };
}
