// A constraint that a command asks for. It gets its id when it comes into the sketch.
import type { Point } from '../../commands/command.ts';
import type { Constraint } from '../../state/sketch.ts';

/** An element and the point of it that is meant. The curves that the same command makes count from -1 down. */
export type Picked = { readonly id: number; readonly snap: number; readonly at?: Point };
export type Bond = Omit<Constraint, 'id' | 'on'> & { readonly picks: readonly Picked[] };
