// How finely curves are divided. What is drawn needs less than what is measured.
let divisions = 1;

export const stepsFor = (steps: number): number => steps * divisions;

/** Halves all chords of what is made meanwhile. */
export function finely<T>(make: () => T): T {
  divisions = 2;
  try {
    return make();
  } finally {
    divisions = 1;
  }
}

/** The true measure, from two along chords: the error falls to a quarter when the chords are halved. */
export const extrapolated = (coarse: number, fine: number): number => fine + (fine - coarse) / 3;
