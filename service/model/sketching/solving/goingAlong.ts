// What was drawn on a curve goes along when that moves as a whole: the holes on a bolt circle, or the slot in a disc.
import { add, distance, minus, size, type Vec2 } from '../../geometry/flat.ts';
import { carried, roundOf } from '../../sketchShapes/shapes.ts';
import { isEnd } from '../../sketchShapes/spots.ts';
import { type Constraint, firstOf, type SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import { groupsOf } from './groups.ts';
import { mover } from './mover.ts';

type Curves = readonly SketchCurve[];
type Id = { readonly id: number };

const none: ReadonlySet<number> = new Set();

/** They say nothing of where things are. */
const ofForm: readonly number[] = [
  Kind.LENGTH,
  Kind.RADIUS,
  Kind.EQUAL_LENGTH,
  Kind.EQUAL_RADIUS,
  Kind.PARALLEL,
  Kind.PERPENDICULAR,
];

/** How a curve has moved, if it has as a whole. What is round has moved with its centre. */
export function shiftOf(before: SketchCurve, now: SketchCurve): Vec2 | undefined {
  const ways = now.points.map((point, i) => minus(point, before.points[i] ?? point));
  const [first, ...others] = roundOf(now) ? ways.slice(0, 1) : ways;
  const isOne = first && size(first) > 1e-6 && others.every(other => distance(other, first) < 1e-6);
  return isOne ? first : undefined;
}

const isPolygon = ({ id }: SketchCurve, { type, on }: Constraint): boolean =>
  type === Kind.REGULAR && on[0]?.id === id;

/** Whether something lies on a curve or ends there. What is left of a circle ends where something was cut into it. */
const isJoint =
  (host: SketchCurve) =>
  (one: Constraint): boolean =>
    isPolygon(host, one) ||
    one.on.some(
      place =>
        place.id === host.id &&
        (one.type === Kind.POINT_ON_CURVE ||
          (one.type === Kind.COINCIDENCE && host.ofCircle === true && isEnd(place))),
    );

/** Everything newer that only the host holds in its place, or the sides of a polygon. */
function ridersOn(host: SketchCurve, curves: Curves, constraints: readonly Constraint[]): Curves {
  const joints = constraints.filter(isJoint(host));
  if (joints.length === 0) return [];
  const isAround = joints.some(one => isPolygon(host, one));
  const isHost = ({ id }: Id) => id === host.id;
  const placing = constraints.filter(({ type, on }) => !ofForm.includes(type) && !on.some(isHost));
  const groups = groupsOf({ curves: curves.filter(curve => !isHost(curve)), constraints: placing });
  const isHeld = ({ type, on }: Constraint) => type === Kind.GROUND || on.some(({ outside }) => outside);
  const riding = groups.filter(group => {
    const isOwn = ({ id }: Id) => group.curves.some(curve => curve.id === id);
    const age = (curve: SketchCurve) => firstOf(curve).id - firstOf(host).id;
    const isNewer = group.curves.every(curve => age(curve) > (isAround ? -1 : 0));
    return isNewer && joints.some(({ on }) => on.some(isOwn)) && !group.constraints.some(isHeld);
  });
  return riding.flatMap(group => group.curves);
}

/** The curves after some have moved, with what rides on these, but for what a finger holds. */
export function goingAlong(
  before: Curves,
  now: Curves,
  constraints: readonly Constraint[],
  held?: number,
): Curves {
  let result = now;
  for (const [i, host] of before.entries()) {
    const shift = shiftOf(host, result[i] ?? host);
    const riders = new Set(shift && ridersOn(host, before, constraints));
    const isLeft = (curve: SketchCurve, k: number) =>
      riders.has(curve) && distance(shiftOf(curve, result[k] ?? curve) ?? [0, 0], shift ?? [0, 0]) > 1e-6;
    if (!shift || [...riders].some(({ id }) => id === held) || !before.some(isLeft)) continue;
    const taken = (isTaken: (curve: SketchCurve) => boolean) => {
      const start = result.map((curve, k) => {
        const old = before[k] ?? curve;
        return isTaken(old) ? carried(old, point => add(point, shift)) : curve;
      });
      const moving = new Set(start.filter((_, k) => riders.has(before[k] ?? host)));
      return mover(
        start,
        constraints,
        none,
        () => 1,
      )(curve => (moving.has(curve) ? 'nothing' : curve.id === host.id ? 'still' : 'firm'));
    };
    // With another radius, only its centre has moved.
    result =
      taken(curve => curve === host || riders.has(curve)) ?? taken(curve => riders.has(curve)) ?? result;
  }
  return result;
}
