/**
 * For requests of which only the newest counts: each call begins one and gives the question to ask after an await,
 * whether another has begun since.
 */
export function newestOnly(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    const own = newest;
    return () => own === newest;
  };
}
