// Another size for a fillet or a chamfer makes the corner anew, as if it had been cut to that size at once.
import { distance } from '../../sketches/flat.ts';
import { at, isClosed } from '../../sketches/shapes.ts';
import { type Constraint, firstOf, type SketchCurve, type SketchData } from '../../sketches/sketch.ts';
import { Snap } from '../../sketches/spots.ts';
import { isDimension, Kind } from '../constraints.ts';
import { groupsOf } from '../groups.ts';
import { chamferIn } from './chamfers.ts';
import { type Arm, type Corner, type Cut, cornersBetween, withArms } from './corners.ts';
import { filletIn } from './fillets.ts';

const ends = [Snap.START, Snap.END];

/** What binds an end of a curve. */
const boundAt = ({ constraints }: SketchData, { id }: SketchCurve, end: number) =>
  constraints.filter(({ on }) => on.some(place => place.id === id && place.snap === end));

/** The corner whose place a curve has taken: it hangs on two older ones, which would meet there if they were longer. */
function cornerUnder(sketch: SketchData, own: SketchCurve): Corner | undefined {
  const [a, b] = ends.map(end => {
    const joints = boundAt(sketch, own, end).filter(one => !isDimension(one));
    const isJoined = ({ id }: SketchCurve) => joints.some(({ on }) => on.some(place => place.id === id));
    return sketch.curves.find(side => firstOf(side).id < firstOf(own).id && isJoined(side));
  });
  if (!a || !b) return undefined;
  const isHung = ({ curve, side }: Arm, i: number) =>
    isClosed(curve) || distance(at(curve, side > 0 ? 0 : 1), at(own, i)) < 1e-6;
  return cornersBetween([a, b], [at(own, 0), at(own, 1)]).find(({ arms }) => arms.every(isHung));
}

const isSmooth = ({ constraints }: SketchData, { id }: SketchCurve): boolean =>
  constraints.filter(({ type, on }) => type === Kind.TANGENT && on.some(place => place.id === id)).length > 1;

/** A chamfer is measured from a point where the corner was. */
const hasPoint = ({ curves }: SketchData, corner: Corner): boolean =>
  curves.some(({ kind, points: [point] }) => kind === 'point' && point && distance(point, corner.at) < 1e-6);

/** How a corner is cut by the dimensions of the curve in its place. */
function cutOf(sketch: SketchData, own: SketchCurve, corner: Corner): Cut | undefined {
  const sizes = ends.map(end => boundAt(sketch, own, end).find(isDimension));
  const [first, second] = sizes.map((one, i) => ({ value: one?.value ?? distance(at(own, i), corner.at) }));
  return first && second && chamferIn(corner, [first, second], sizes[1]?.type === Kind.ANGLE);
}

type Recut = SketchData | undefined;

function recutBy(sketch: SketchData, own: SketchCurve, radius: number | undefined): Recut {
  const corner = cornerUnder(sketch, own);
  if (!corner || !(radius === undefined ? hasPoint(sketch, corner) : isSmooth(sketch, own))) return sketch;
  const cut = radius === undefined ? cutOf(sketch, own, corner) : filletIn(corner, radius);
  const curves = cut && withArms(sketch.curves, corner.arms, cut.places);
  return (
    curves && { ...sketch, curves: curves.map(curve => (curve === own ? { ...own, ...cut.shape } : curve)) }
  );
}

/**
 * The sketch with the corners cut to a dimension that it has already. Undefined if there is no room for that, and
 * unchanged if something else is measured.
 */
export function recut(sketch: SketchData, size: Constraint): Recut {
  const own = sketch.curves.findLast(({ id }) => size.on.some(place => place.id === id));
  if (!own) return sketch;
  if (size.type !== Kind.RADIUS) return own.kind === 'line' ? recutBy(sketch, own, undefined) : sketch;
  const equal = sketch.constraints.filter(({ type }) => type === Kind.EQUAL_RADIUS);
  const alike = groupsOf({ ...sketch, constraints: equal }).find(({ curves }) => curves.includes(own));
  return alike?.curves.reduce<Recut>((known, { id }) => {
    const arc = known?.curves.find(curve => curve.id === id && curve.kind === 'arc');
    return known && arc ? recutBy(known, arc, size.value) : known;
  }, sketch);
}
