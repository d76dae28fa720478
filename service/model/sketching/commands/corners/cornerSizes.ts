// Another size for a fillet or a chamfer makes the corner anew. Its sides become longer or shorter, and never turn.
import { distance, size, times } from '../../../geometry/flat.ts';
import { at, isClosed, lengthOf, type Round, roundOf } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  type GivenValue,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../../state/sketch.ts';
import { withMirrored } from '../../reformed.ts';
import { isDimension, Kind } from '../../solving/constraints.ts';
import { groupsOf } from '../../solving/groups.ts';
import { chamferIn } from './chamfers.ts';
import { type Cut, cornerBetween, cutEnd, type Side, withArms } from './corners.ts';
import { rolled } from './fillets.ts';

type Sides = readonly [Side, Side];
const ends = [Snap.START, Snap.END];

/** What binds an end of a curve. */
const boundAt = ({ constraints }: SketchData, { id }: SketchCurve, end: number) =>
  constraints.filter(({ on }) => on.some(place => place.id === id && place.snap === end));

/** The curves on whose ends a curve was drawn. */
function sidesOf(sketch: SketchData, own: SketchCurve): Sides | undefined {
  const [a, b] = ends.flatMap((end, i) => {
    const joints = boundAt(sketch, own, end).filter(one => !isDimension(one));
    const isOlder = (curve: SketchCurve) => firstOf(curve).id < firstOf(own).id;
    // A piece that was cut off later is younger, but the joint still names it first.
    const isSide = (other: SketchCurve) =>
      joints.some(({ on: [a, b] }) => a?.id === other.id || (b?.id === other.id && isOlder(other)));
    const curve = sketch.curves.find(other => other !== own && isSide(other));
    const begins = (place: number) => curve && distance(at(curve, place), at(own, i)) < 1e-6;
    if (!curve || !(isClosed(curve) || begins(0) || begins(1))) return [];
    return [{ curve, side: begins(1) ? -1 : 1 } as const];
  });
  return a && b && [a, b];
}

/** Whether fillets leave as good as nothing of a side. */
export const isFullyRounded = (sketch: SketchData): boolean =>
  sketch.curves.some(
    own => own.isFillet && sidesOf(sketch, own)?.some(({ curve }) => lengthOf(curve) < 1e-3),
  );

/** Nothing if there was no room for the cut. */
type Recut = SketchData | undefined;

const withCut = (sketch: SketchData, own: SketchCurve, sides: Sides, cut: Cut | undefined): Recut =>
  cut && {
    ...sketch,
    curves: withArms(sketch.curves, sides, cut.places).map(curve =>
      curve === own ? { ...own, ...cut.shape } : curve,
    ),
  };

/**
 * Whether there is a corner into which an arc can roll, or out of it. Beside a slot or more than half a circle there is none, and
 * one that would lie farther away than both sides are long was never there, unless a fillet took its place.
 */
function isAtCorner(own: SketchCurve, sides: Sides): boolean {
  const { x, sweep } = roundOf(own) as Round;
  const isNear = ({ curve }: Side) => lengthOf(curve) * Math.cos(sweep / 2) > size(x);
  return own.isFillet || sides.some(isNear);
}

function withFillet(sketch: SketchData, own: SketchCurve, radius: number): Recut {
  const sides = sidesOf(sketch, own);
  const tangents = sketch.constraints.filter(
    ({ type, on }) => type === Kind.TANGENT && on.some(({ id }) => id === own.id),
  );
  if (own.kind !== 'arc' || !sides || tangents.length < 2 || !isAtCorner(own, sides)) return sketch;
  // The text stays beside the arc.
  const share = radius / distance(own.points[0], own.points[1]);
  const constraints = sketch.constraints.map(one =>
    one.type === Kind.RADIUS && one.text && one.on[0]?.id === own.id
      ? { ...one, text: times(one.text, share) }
      : one,
  );
  return withCut({ ...sketch, constraints }, own, sides, rolled(sides, own, radius));
}

function withChamfer(sketch: SketchData, own: SketchCurve): Recut {
  const sides = sidesOf(sketch, own);
  const corner = sides && cornerBetween([sides[0].curve, sides[1].curve], [at(own, 0), at(own, 1)]);
  // Another line may lead from side to side at their far ends.
  const leadAway = corner?.arms.every(({ side }, i) => side === sides?.[i]?.side);
  // It is measured from a point where the corner was.
  const isThere = ({ kind, points: [point] }: SketchCurve) =>
    kind === 'point' && point && corner && distance(point, corner.at) < 1e-6;
  if (own.kind !== 'line' || !corner || !leadAway || !sketch.curves.some(isThere)) return sketch;
  const [first] = corner.arms;
  const isCorner = ({ id }: Place) => sketch.curves.some(curve => curve.id === id && isThere(curve));
  const isFirst = ({ id, snap }: Place) => id === first.curve.id && snap === cutEnd(first);
  const sizeAt = (end: number, kind: number, isFrom: (place: Place) => boolean) =>
    boundAt(sketch, own, end).find(({ type, on }) => type === kind && on.some(isFrom));
  const [start, end] = ends.map((end, i) => ({
    value: sizeAt(end, Kind.DISTANCE, isCorner)?.value ?? distance(at(own, i), corner.at),
  })) as [GivenValue, GivenValue];
  const slant = sizeAt(Snap.END, Kind.ANGLE, isFirst) as GivenValue | undefined;
  return withCut(sketch, own, corner.arms, chamferIn(corner, [start, slant ?? end], slant !== undefined));
}

/**
 * The sketch with its corners cut to a dimension that it has already, and those that mirror them. Undefined if there is no room
 * for that, and unchanged if something else is measured.
 */
export function recut(sketch: SketchData, size: Constraint): Recut {
  const cut = cutTo(sketch, size);
  if (!cut || cut === sketch) return cut;
  return withMirrored(
    cut,
    cut.curves.filter(curve => !sketch.curves.includes(curve)),
  );
}

function cutTo(sketch: SketchData, size: Constraint): Recut {
  const own = sketch.curves.findLast(({ id }) => size.on.some(place => place.id === id));
  if (!own) return sketch;
  if (size.type !== Kind.RADIUS) return withChamfer(sketch, own);
  const equal = sketch.constraints.filter(({ type }) => type === Kind.EQUAL_RADIUS);
  const alike = groupsOf({ ...sketch, constraints: equal }).find(({ curves }) => curves.includes(own));
  return alike?.curves.reduce<Recut>((known, { id }) => {
    const arc = known?.curves.find(curve => curve.id === id);
    return known && arc && withFillet(known, arc, size.value ?? 0);
  }, sketch);
}
