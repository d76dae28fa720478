/**
 * The answer, or a failure when it takes longer: some connections never break, they only fall silent. `giveUp` ends
 * what nobody waits for any more.
 */
export function within<Answer>(
  milliseconds: number,
  answer: Promise<Answer>,
  giveUp?: () => void,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Error('no answer'));
      giveUp?.();
    }, milliseconds);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
