// Moves curves until dimensions have their values.
import type { Constraint, SketchData } from '../../state/sketch.ts';
import { settled } from '../solving/settle.ts';
import { lastGivesWay } from './lastGivesWay.ts';

/** The sketch with other values for its dimensions, before anything has moved. */
export const withSizes = (sketch: SketchData, sizes: readonly Constraint[]): SketchData => {
  const isNew = ({ id }: Constraint) => !sketch.constraints.some(one => one.id === id);
  const constraints = sketch.constraints.map(one => sizes.find(({ id }) => id === one.id) ?? one);
  return { ...sketch, constraints: [...constraints, ...sizes.filter(isNew)] };
};

/**
 * Moves the curves until some of the dimensions hold that the sketch has. Where one of them can't be met, no corner stays cut
 * to them.
 */
export function sized(sketch: SketchData, sizes: readonly Constraint[], cut = sketch): SketchData {
  const isSized = ({ id }: Constraint) => sizes.some(one => one.id === id);
  const added = cut.constraints.filter(isSized);
  const constraints = cut.constraints.filter(one => !isSized(one));
  const next = settled({ ...cut, constraints }, added, lastGivesWay(added, constraints));
  return cut === sketch || sizes.every(size => isMet(next, size)) ? next : sized(sketch, sizes);
}

/** What couldn't be met shows what it measures instead. */
export const isMet = ({ constraints }: SketchData, { id, value = 0 }: Constraint): boolean =>
  constraints.some(one => one.id === id && Math.abs((one.value ?? 0) - value) < 1e-6);
