/** The wait for an answer is over. The answer may still come: see `late`. */
export class NoAnswer extends Error {
  readonly late: Promise<unknown>;

  constructor(late: Promise<unknown>) {
    super('no answer');
    this.late = late;
  }
}

/**
 * Gives the answer, or fails when it takes too long: some connections never break, they only fall silent. `stop` ends
 * the wait earlier and tells whoever works on the answer.
 */
export function within<Answer>(
  milliseconds: number,
  answer: Promise<Answer>,
  stop = new AbortController(),
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => stop.abort(), milliseconds);
    stop.signal.addEventListener('abort', () => reject(new NoAnswer(answer)));
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Gives the answer, or fails when nothing has moved for so long. `begin` calls `moved` whenever something arrives. */
export function whileMoving<Answer>(
  begin: (moved: () => void) => Promise<Answer>,
  milliseconds = 30_000,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    let watch: ReturnType<typeof setTimeout>;
    const moved = () => {
      clearTimeout(watch);
      watch = setTimeout(() => reject(new Error('the line fell silent')), milliseconds);
    };
    moved();
    begin(moved)
      .then(resolve, reject)
      .finally(() => clearTimeout(watch));
  });
}
