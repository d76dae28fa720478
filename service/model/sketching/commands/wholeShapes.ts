// How shapes make room for each other, without becoming others.
import { type Constraint, firstOf, type SketchCurve } from '../../state/sketch.ts';
import type { Way } from '../solving/giveWay.ts';

export const begunOf = (curve: SketchCurve): number => firstOf(curve).id;

/**
 * The shape goes that was drawn last. If it can't go alone, only the oldest of those between which something changes stands
 * still, then only the very first, as a plate does for its holes, and at last none.
 */
export function wholeShapes(group: readonly SketchCurve[], changes: readonly Constraint[]): Way[] {
  const isConcerned = ({ id }: SketchCurve) => changes.some(({ on }) => on.some(place => place.id === id));
  const concerned = group.filter(isConcerned).map(begunOf);
  const [oldest, newest, first] = [
    Math.min(...concerned),
    Math.max(...concerned),
    Math.min(...group.map(begunOf)),
  ];
  const goes: ((begun: number) => boolean)[] = [
    begun => begun >= newest,
    begun => begun > oldest,
    begun => begun > first,
    () => true,
  ];
  return goes.map(isGoing => curve => (isGoing(begunOf(curve)) ? 'form' : 'still'));
}
