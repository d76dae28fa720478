/** In milliseconds. The last ones are for a service that is only slow. */
const patience = [3000, 3000, 3000, 6000, 15_000];

/**
 * Asks anew while no answer comes: after sleep, browsers send requests over connections that are dead without knowing, and
 * each one that is given up makes them try another.
 */
export async function insist<Answer>(ask: (patience: number) => Promise<Answer>): Promise<Answer> {
  let failure: unknown;
  for (const milliseconds of patience)
    try {
      return await ask(milliseconds);
    } catch (error) {
      failure = error;
    }
  throw failure;
}
