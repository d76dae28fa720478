// Requests outlive the screens that sent them. Whatever changes the user's state after an await
// asks first whether the same sign-in still holds.
let generation = 0;

export const session = {
  /** Answers that are still under way belong to nobody from now on. */
  end(): void {
    generation += 1;
  },

  /** A question to ask after each await: is this still the session in which I began? */
  watch(): () => boolean {
    const began = generation;
    return () => began === generation;
  },
};
