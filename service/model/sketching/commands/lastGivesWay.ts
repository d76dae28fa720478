// Decides what moves for a new size or constraint, and what stays where it was put.
import { isEnd, Snap } from '../../sketchShapes/spots.ts';
import { type Constraint, firstOf, type Place, type SketchCurve } from '../../state/sketch.ts';
import { Kind } from '../solving/constraints.ts';
import type { Attempts } from '../solving/giveWay.ts';
import { tiedTo } from '../solving/groups.ts';
import type { Keeps } from '../solving/mover.ts';

const begunOf = (curve: SketchCurve): number => firstOf(curve).id;
const isOutside = ({ outside }: Place): boolean => outside !== undefined;

const beginOf = ({ id }: SketchCurve, begun?: Place) => (id === begun?.id ? 'begin' : 'nothing');

/** Some curves go, and those that end at them follow: they become longer or shorter. All others stand still. */
function withSides(
  group: readonly SketchCurve[],
  constraints: readonly Constraint[],
  isGoing: (curve: SketchCurve) => boolean,
  kept: Keeps,
): Keeps {
  const going = new Set(group.filter(isGoing).map(({ id }) => id));
  const sides = new Set(
    constraints.flatMap(({ type, on }) => {
      const isJoint = type === Kind.COINCIDENCE || type === Kind.POINT_ON_CURVE;
      return isJoint && on.some(({ id }) => going.has(id)) ? on.filter(isEnd).map(({ id }) => id) : [];
    }),
  );
  return curve => {
    if (going.has(curve.id)) return kept(curve);
    return curve.kind === 'line' && sides.has(curve.id) ? 'nothing' : 'still';
  };
}

/**
 * The shape moves that was drawn last. Everything before it stands still, but for sides that were cut at it. Something new between
 * two shapes, or from the model, moves it as a whole; otherwise the point where it was begun stays, or the sides of the outline up
 * to the first one that is concerned, or at least the very first point of the group.
 */
export const lastGivesWay =
  (added: readonly Constraint[], constraints: readonly Constraint[]): Attempts =>
  group => {
    const isConcerned = ({ id }: SketchCurve) => added.some(({ on }) => on.some(place => place.id === id));
    const concerned = group.filter(isConcerned).sort((a, b) => begunOf(a) - begunOf(b));
    const [oldest, own] = [concerned[0], concerned.at(-1)].map(curve => curve && firstOf(curve));
    const [first] = group.map(firstOf).sort((a, b) => a.id - b.id);
    const isOlder = (curve: SketchCurve) => begunOf(curve) < (own?.id ?? 0);
    const isLast = (curve: SketchCurve) => !isOlder(curve);
    const isNewer = (curve: SketchCurve) => begunOf(curve) > (oldest?.id ?? 0);
    const isBetween = oldest?.id !== own?.id || added.some(({ on }) => on.some(isOutside));
    // A side of an outline that was drawn line by line keeps its direction.
    const isOwn = (curve: SketchCurve) => begunOf(curve) === own?.id;
    const isAlone = group.filter(isOwn).length === 1;
    // Between two pieces of a side lies what was cut into it.
    const isPiece = constraints.some(
      ({ type, on }) =>
        type === Kind.COLLINEAR &&
        added.some(size => size.on.some(({ id }) => on.some(place => place.id === id))),
    );
    // What is round gets another radius about its centre, but an arc that was drawn between others swells between its ends.
    const isAbout = ({ id, kind, ofCircle }: SketchCurve) =>
      kind === 'circle' ||
      ofCircle === true ||
      constraints.some(({ on }) => on.some(place => place.id === id && place.snap === Snap.CENTER));
    const isRadius = added.every(({ type }) => type === Kind.RADIUS);
    const sized = isRadius
      ? tiedTo(
          concerned.map(({ id }) => id),
          constraints,
          [Kind.EQUAL_RADIUS],
        )
      : new Set();
    const isSized = ({ id }: SketchCurve) => sized.has(id);
    const swells: Keeps = curve => (isAbout(curve) ? 'center' : 'nothing');
    const swelling: Keeps = curve => (isSized(curve) ? swells(curve) : 'still');
    const isCentred = (curve: SketchCurve) => isSized(curve) && isAbout(curve);
    const beginsAtOwn: Keeps = curve => (isCentred(curve) ? 'center' : beginOf(curve, own));
    const isAskedFor = (curve: SketchCurve) => isBetween && isConcerned(curve) && isOlder(curve);
    const follow = (isGoing: typeof isOlder, kept: Keeps): Keeps => {
      const way = withSides(group, constraints, isGoing, kept);
      return curve => (isAskedFor(curve) ? 'still' : way(curve));
    };
    return [
      ...(isRadius ? [swelling, follow(isSized, swells)] : []),
      ...(isBetween ? wholeShapes(own?.id, oldest?.id, first?.id) : []),
      ...(isBetween && isAlone ? [follow(isOwn, () => 'form')] : []),
      ...(isBetween || isPiece ? [follow(isNewer, () => 'form')] : []),
      curve => (isOlder(curve) ? 'still' : beginsAtOwn(curve)),
      ...(isBetween ? [] : [follow(isLast, beginsAtOwn)]),
      curve => (isOlder(curve) ? 'still' : 'nothing'),
      follow(isLast, () => 'nothing'),
      curve => (isNewer(curve) ? 'nothing' : 'still'),
      curve => beginOf(curve, first),
      () => 'nothing',
    ];
  };

/**
 * If the last shape can't go alone, only the oldest of those that are concerned stands still, then only the very first, as a
 * plate does for its holes, and at last none.
 */
function wholeShapes(last = 0, oldest = 0, first = 0): Keeps[] {
  const goes: ((begun: number) => boolean)[] = [
    begun => begun >= last,
    begun => begun > oldest,
    begun => begun > first,
    () => true,
  ];
  return goes.map(isGoing => curve => (isGoing(begunOf(curve)) ? 'form' : 'still'));
}
