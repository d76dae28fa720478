/** Runs one at a time: everybody who asks before the next run has begun shares it. */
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
