// Lists who may give way for new sizes and constraints, and what stays where it was put. The solver makes these attempts one after
// the other, until one leads straight there: at most `DETOUR` times as far as if everything gave way alike.
import { isEnd, Snap } from '../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import { Kind } from '../solving/constraints.ts';
import type { Attempts } from '../solving/giveWay.ts';
import { groupsOf, tiedTo } from '../solving/groups.ts';
import { free, type Keeps } from '../solving/mover.ts';

type Constraints = readonly Constraint[];
type Curves = readonly SketchCurve[];
type Is = (curve: SketchCurve) => boolean;

const placesOf = (constraints: Constraints): Place[] => constraints.flatMap(({ on }) => on);

function isAmong(all: readonly Pick<Place, 'id'>[]) {
  const ids = new Set(all.map(({ id }) => id));
  return ({ id }: Pick<Place, 'id'>): boolean => ids.has(id);
}

/** The number of the curve with which its shape was begun. Newer shapes have larger ones. */
const begunOf = (curve: SketchCurve): number => firstOf(curve).id;

/** Which part each curve of a group plays for what is added. */
function partsIn(group: Curves, added: Constraints, constraints: Constraints) {
  const isConcerned = isAmong(placesOf(added));
  const concerned = group.filter(isConcerned);
  const last = Math.max(0, ...concerned.map(begunOf));
  const oldest = Math.min(last, ...concerned.map(begunOf));
  const isRadius = added.every(({ type }) => type === Kind.RADIUS);
  const sized = isRadius ? concerned.map(({ id }) => id) : [];
  const rounds = tiedTo(sized, constraints, [Kind.EQUAL_RADIUS]);
  const collinear = constraints.filter(({ type }) => type === Kind.COLLINEAR);
  return {
    isRadius,
    /** Between two shapes, or between one and the model. */
    isBetween: oldest !== last || placesOf(added).some(({ outside }) => outside),
    /** Whether it concerns a piece of a side that was cut. */
    isPiece: placesOf(collinear).some(isConcerned),
    last,
    isSized: (curve: SketchCurve) => rounds.has(curve.id),
    /** Of the shape that was drawn last of those concerned. */
    isLast: (curve: SketchCurve) => begunOf(curve) === last,
    /** Of that or of a newer one. */
    isSinceLast: (curve: SketchCurve) => begunOf(curve) >= last,
    /** Newer than the oldest shape concerned. */
    isAfterOldest: (curve: SketchCurve) => begunOf(curve) > oldest,
    /** Newer shapes go to it. */
    isBase: (curve: SketchCurve) => isConcerned(curve) && begunOf(curve) < last,
  };
}

const inForm: Keeps = () => 'form';

const beginningAt =
  (begun: number): Keeps =>
  ({ id }) =>
    id === begun ? 'begin' : 'nothing';

/** What is round gets another radius about its centre, but an arc that was drawn between others swells between its ends. */
function swelling(constraints: Constraints): Keeps {
  const isCentred = isAmong(placesOf(constraints).filter(({ snap }) => snap === Snap.CENTER));
  return curve => (curve.kind === 'circle' || curve.ofCircle || isCentred(curve) ? 'center' : 'nothing');
}

/** Some go and all others stand still, but for sides that become longer or shorter. */
const only =
  (isGoing: Is, keeps: Keeps, isSide: Is = () => false): Keeps =>
  curve =>
    isGoing(curve) ? keeps(curve) : isSide(curve) ? 'nothing' : 'still';

/** Lines that end at what goes. */
function sidesAt(going: Curves, constraints: Constraints): Is {
  const isGoing = isAmong(going);
  const joints = constraints.filter(
    ({ type, on }) => (type === Kind.COINCIDENCE || type === Kind.POINT_ON_CURVE) && on.some(isGoing),
  );
  const isJoined = isAmong(placesOf(joints).filter(isEnd));
  return curve => curve.kind === 'line' && isJoined(curve);
}

/**
 * Of the shapes that a size or a constraint concerns, the last one moves, and older ones stand still. Where that is impossible,
 * more and more of them give way. But a radius changes first of all what is round itself, however old that is.
 */
export const lastGivesWay =
  (added: Constraints, constraints: Constraints): Attempts =>
  group => {
    const parts = partsIn(group, added, constraints);
    const { isRadius, isBetween, isPiece, isSized, isLast, isSinceLast, isAfterOldest } = parts;
    const first = Math.min(...group.map(begunOf));
    const swells = swelling(constraints);
    const fromBegin: Keeps = curve =>
      isSized(curve) && swells(curve) === 'center' ? 'center' : beginningAt(parts.last)(curve);
    /** Sides that end at what goes follow it, unless something goes to them. */
    const withSides = (isGoing: Is, keeps: Keeps): Keeps => {
      const follow = only(isGoing, keeps, sidesAt(group.filter(isGoing), constraints));
      return only(curve => !parts.isBase(curve), follow);
    };
    return [
      // What is round gets another radius where it is, and sides that end at it follow.
      isRadius && only(isSized, swells),
      isRadius && withSides(isSized, swells),
      // A hole goes to its distance from a plate.
      isBetween && only(isSinceLast, inForm),
      // If something holds the hole, that goes along, but not the plate.
      isBetween && only(isAfterOldest, inForm),
      // The plate goes, too, but not what was drawn first of all.
      isBetween && only(curve => begunOf(curve) > first, inForm),
      isBetween && inForm,
      // A single line, such as a side of an outline that was drawn line by line, goes without turning.
      isBetween && group.filter(isLast).length === 1 && withSides(isLast, inForm),
      // A notch goes along the side into which it was cut.
      (isBetween || isPiece) && withSides(isAfterOldest, inForm),
      // A shape changes from where it was begun, or at least beside older ones that stand still.
      only(isSinceLast, fromBegin),
      !isBetween && withSides(isSinceLast, fromBegin),
      only(isSinceLast, free),
      withSides(isSinceLast, free),
      // Of an outline that was drawn line by line, all sides change that are newer than the first one concerned.
      only(isAfterOldest, free),
      // A closed outline changes all round, if possible from its first point.
      beginningAt(first),
      free,
    ].filter(attempt => attempt !== false);
  };

/** The last curve that nothing holds to others yet, or else the last one. */
function lastAmong(curves: Curves, sketch: SketchData): SketchCurve | undefined {
  const loose = new Set(groupsOf(sketch).flatMap(({ curves }) => (curves.length === 1 ? curves : [])));
  const inOrder = [...curves].sort((a, b) => begunOf(a) - begunOf(b));
  return inOrder.findLast(curve => loose.has(curve)) ?? inOrder.at(-1);
}

/**
 * For a constraint, one curve is fitted to the others before more gives way, and none of its points is held. A corner takes both
 * its sides along, and an axis stays.
 */
export function oneGoesToOthers(added: Constraints, sketch: SketchData): Attempts {
  const places = added.flatMap(({ type, on }) => (type === Kind.SYMMETRY ? on.slice(1) : on));
  const isBound = isAmong(places);
  const one = lastAmong(sketch.curves.filter(isBound), sketch);
  const corners = places.filter(({ id, snap }) => id === one?.id && snap !== Snap.ALL);
  const joints = sketch.constraints.filter(
    ({ type, on }) =>
      type === Kind.COINCIDENCE &&
      on.some(place => corners.some(({ id, snap }) => id === place.id && snap === place.snap)),
  );
  const goes = (keeps: Keeps) => only(curve => curve === one, keeps, isAmong(placesOf(joints)));
  return group => [
    // A hole keeps its size, while a line may get another length and direction.
    ...(one?.kind === 'line' ? [] : [goes(inForm)]),
    goes(free),
    only(isBound, free),
    ...lastGivesWay(added, sketch.constraints)(group),
  ];
}
