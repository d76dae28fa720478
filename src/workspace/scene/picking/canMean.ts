/** In milliseconds. Nobody reacts to a picture sooner. */
const reactionTime = 300;

/**
 * Whether a finger that came down at that `time` can mean what came into sight at `shownSince`. If it was already on its
 * way by then, it was aimed at what showed before.
 */
export const canMean = (shownSince = 0, time = Number.POSITIVE_INFINITY): boolean =>
  time - shownSince >= reactionTime;
