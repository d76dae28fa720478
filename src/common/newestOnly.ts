/**
 * For requests of which only the newest counts. Call the result when a request begins: the function that it gives says,
 * after an await, whether that request is still the newest.
 */
export function newestOnly(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    const own = newest;
    return () => own === newest;
  };
}
