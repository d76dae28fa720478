/** One line of `npm run bench`: a ratio or a count taken in one run, with the limit it should keep. */
export type Figure = { name: string; figure: number; limit: number };
