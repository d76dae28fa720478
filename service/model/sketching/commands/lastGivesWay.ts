// Decides what moves for a new size or constraint, and what stays where it was put.
import { type Constraint, firstOf, type Place, type SketchCurve } from '../../state/sketch.ts';
import type { Ways } from '../solving/giveWay.ts';
import type { Way } from '../solving/mover.ts';

const begunOf = (curve: SketchCurve): number => firstOf(curve).id;
const isOutside = ({ outside }: Place): boolean => outside !== undefined;

/**
 * The shape moves that was drawn last. Everything before it stands still. Something new between two shapes, or from the model,
 * moves it as a whole; otherwise the point where it was begun stays, or the sides of the outline up to the first one that is
 * concerned, or at least the very first point of the group.
 */
export const lastGivesWay =
  (added: readonly Constraint[]): Ways =>
  group => {
    const begun = (curves: readonly SketchCurve[]) => curves.map(firstOf).sort((a, b) => a.id - b.id);
    const concerned = begun(
      group.filter(({ id }) => added.some(({ on }) => on.some(place => place.id === id))),
    );
    const [oldest, own] = [concerned[0], concerned.at(-1)];
    const [first] = begun(group);
    const isOlder = (curve: SketchCurve) => begunOf(curve) < (own?.id ?? 0);
    const beginOf = ({ id }: SketchCurve, begun?: Place) => (id === begun?.id ? 'begin' : 'nothing');
    const isBetween = oldest?.id !== own?.id || added.some(({ on }) => on.some(isOutside));
    return [
      ...(isBetween ? wholeShapes(own?.id, oldest?.id, first?.id) : []),
      curve => (isOlder(curve) ? 'still' : beginOf(curve, own)),
      curve => (isOlder(curve) ? 'still' : 'nothing'),
      curve => (begunOf(curve) <= (oldest?.id ?? 0) ? 'still' : 'nothing'),
      curve => beginOf(curve, first),
      () => 'nothing',
    ];
  };

/**
 * If the last shape can't go alone, only the oldest of those that are concerned stands still, then only the very first, as a
 * plate does for its holes, and at last none.
 */
function wholeShapes(last = 0, oldest = 0, first = 0): Way[] {
  const goes: ((begun: number) => boolean)[] = [
    begun => begun >= last,
    begun => begun > oldest,
    begun => begun > first,
    () => true,
  ];
  return goes.map(isGoing => curve => (isGoing(begunOf(curve)) ? 'form' : 'still'));
}
