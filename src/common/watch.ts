// An answer finds the app as it is when it comes, not as it was when somebody asked. So whoever takes one up first asks
// whether what it was for still stands: the project that was open, the text in the field, the picks of the tool.

/**
 * Remembers what an answer is for. After the `await` the result says whether all of it is still the same. States are
 * replaced and never changed in place, so it is enough to look at them:
 *
 *     const holds = watch(() => this.state.picks);
 *     const answer = await ask();
 *     if (holds()) this.show(answer);
 */
export function watch(...looks: readonly (() => unknown)[]): () => boolean {
  const before = looks.map(look => look());
  return () => looks.every((look, i) => Object.is(look(), before[i]));
}

/** For requests of which only the newest counts. Call the result when a request begins: it gives what `watch` gives. */
export function newestOnly(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    return watch(() => newest);
  };
}
