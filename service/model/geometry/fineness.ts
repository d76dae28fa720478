// How finely curved faces are drawn. What is measured needs more than that.
import { FULL } from './flat.ts';

/** In millimetres: how far a chord may lie from its arc. Large rims then look round even from close by. */
const TOLERANCE = 0.01;
const LONGEST = FULL / 48;

/** How many times as fine as it is drawn. */
let divisions = 1;

/** Into how many chords an arc is divided. */
export function stepsAlong(radius: number, sweep: number): number {
  const step = Math.min(LONGEST, 2 * Math.acos(1 - TOLERANCE / radius));
  return divisions * Math.max(2, Math.ceil(Math.abs(sweep) / step));
}

/** The same for a quarter of a rounding or a hollow. */
export const quarterSteps = (): number => 6 * divisions;

/** Tells what is made more finely from what is drawn. */
export const fineness = (): number => divisions;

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
