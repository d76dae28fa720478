import type { PartBuilder } from '../PartBuilder.ts';
import type { Plain } from '../records.ts';
import type { Feature } from '../state.ts';

/** A part made from formulas: its features in the tree's order, and the body that those of them make that take part. */
export type Sample = {
  readonly features: readonly Omit<Feature, 'id'>[];
  readonly variables?: readonly Plain<'VariableData'>[];
  build(part: PartBuilder): void;
};
