/** The answer, or a failure when it takes longer: some connections never break, they only fall silent. */
export function within<Answer>(milliseconds: number, answer: Promise<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('no answer')), milliseconds);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
