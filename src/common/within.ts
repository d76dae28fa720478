/** Nobody waits for the answer any more. It may still come: see `late`. */
export class NoAnswer extends Error {
  readonly late: Promise<unknown>;

  constructor(late: Promise<unknown>) {
    super('no answer');
    this.late = late;
  }
}

/**
 * The answer, or a failure when it takes longer: some connections never break, they only fall silent. `stop` ends the
 * waiting earlier, and tells whoever works on the answer that it is over.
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
