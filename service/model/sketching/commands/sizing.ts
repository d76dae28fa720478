// Moves curves until dimensions have their values, and decides which curves do.
import {
  type Constraint,
  firstOf,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import type { Way, Ways } from '../solving/giveWay.ts';
import { settled } from '../solving/settle.ts';

const isOutside = ({ outside }: Place): boolean => outside !== undefined;

/**
 * Decides what moves: the shape that was drawn last. Everything before it stands still. A size between two shapes, or from the
 * model, moves it as a whole; otherwise the point where it was begun stays, or at least the very first point of the group.
 */
const lastGivesWay =
  (dimensions: readonly Constraint[]): Ways =>
  group => {
    const begun = (curves: readonly SketchCurve[]) => curves.map(firstOf).sort((a, b) => a.id - b.id);
    const measured = group.filter(({ id }) => dimensions.some(({ on }) => on.some(place => place.id === id)));
    const own = begun(measured).at(-1);
    const isOlder = (curve: SketchCurve) => firstOf(curve).id < (own?.id ?? 0);
    const beginOf = ({ id }: SketchCurve, begun?: Place) => (id === begun?.id ? 'begin' : 'nothing');
    const isBetween = measured.some(isOlder) || dimensions.some(({ on }) => on.some(isOutside));
    const whole: Way = curve => (isOlder(curve) ? 'still' : 'form');
    return [
      ...(isBetween ? [whole, () => 'form' as const] : []),
      curve => (isOlder(curve) ? 'still' : beginOf(curve, own)),
      curve => (isOlder(curve) ? 'still' : 'nothing'),
      curve => beginOf(curve, begun(group)[0]),
      () => 'nothing',
    ];
  };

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
  const next = settled({ ...cut, constraints }, added, lastGivesWay(added));
  return cut === sketch || sizes.every(size => isMet(next, size)) ? next : sized(sketch, sizes);
}

/** What couldn't be met shows what it measures instead. */
export const isMet = ({ constraints }: SketchData, { id, value = 0 }: Constraint): boolean =>
  constraints.some(one => one.id === id && Math.abs((one.value ?? 0) - value) < 1e-6);
