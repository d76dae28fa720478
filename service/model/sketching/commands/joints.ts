// Corners and smooth joints: the constraints that new curves bring along, and who keeps them when a curve goes.
import { cross, distance, unit, type Vec2 } from '../../geometry/flat.ts';
import { at, isClosed, type Shape, slopeAt } from '../../sketchShapes/shapes.ts';
import { isEnd, Snap } from '../../sketchShapes/spots.ts';
import { bindsSame, type Constraint, isSamePlace, type Place, type SketchCurve } from '../../state/sketch.ts';
import { Kind, ofEnds } from '../solving/constraints.ts';
import type { Bond } from './Bond.ts';

const ends = (shape: Shape): (readonly [snap: number, at: Vec2])[] => {
  if (shape.kind === 'point') return [[Snap.POINT, shape.points[0]]];
  if (isClosed(shape)) return [];
  return [
    [Snap.START, at(shape, 0)],
    [Snap.END, at(shape, 1)],
  ];
};

const directionAt = (shape: Shape, snap: number) => unit(slopeAt(shape, snap === Snap.START ? 0 : 1));

/** Ends that lie on each other stay together, and smooth joints stay smooth. */
export function joints(shapes: readonly Shape[]): Bond[] {
  const all = shapes.flatMap((shape, i) =>
    ends(shape).map(([snap, at]) => ({ shape, id: -1 - i, snap, at })),
  );
  return all.flatMap((end, i) => {
    const other = all.slice(0, i).find(before => before.id !== end.id && distance(before.at, end.at) < 1e-6);
    if (!other) return [];
    const picks = [other, end].map(({ id, snap }) => ({ id, snap }));
    const turn = cross(directionAt(end.shape, end.snap), directionAt(other.shape, other.snap));
    const smooth = Math.abs(turn) < 1e-6 && [end, other].some(({ shape }) => shape.kind !== 'line');
    const bonds = [{ type: Kind.COINCIDENCE, picks }];
    return smooth && end.shape.kind !== 'point' ? [...bonds, { type: Kind.TANGENT, picks }] : bonds;
  });
}

/** Lines that lie along an axis of the sketch stay there. */
export function upright(shapes: readonly Shape[]): Bond[] {
  return shapes.flatMap((shape, i) => {
    if (shape.kind !== 'line') return [];
    const [x, y] = directionAt(shape, Snap.START);
    const type = Math.abs(y) < 1e-9 ? Kind.HORIZONTAL : Math.abs(x) < 1e-9 ? Kind.VERTICAL : undefined;
    return type === undefined ? [] : [{ type, picks: [{ id: -1 - i, snap: Snap.ALL }] }];
  });
}

/** What joins two curves at an end where a tangency holds them. */
export const jointOf = (constraints: readonly Constraint[], { on }: Constraint): Constraint | undefined =>
  constraints.find(
    joint =>
      (joint.type === Kind.COINCIDENCE || joint.type === Kind.POINT_ON_CURVE) &&
      joint.on.some(isEnd) &&
      on.every(({ id }) => joint.on.some(place => place.id === id)),
  );

/** What is left of constraints when some are gone: without a joint, nothing tells where a spline is tangent to a curve. */
export function stillHeld(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  added: readonly Constraint[] = [],
): Constraint[] {
  const splines = curves.filter(({ kind }) => kind === 'spline' || kind === 'control').map(({ id }) => id);
  const needsJoint = ({ type, on }: Constraint) =>
    type === Kind.TANGENT && on.some(({ id }) => splines.includes(id));
  return constraints.filter(one => !needsJoint(one) || jointOf([...constraints, ...added], one));
}

/**
 * What stands in for a place that goes: another end that was joined to it, or another curve that was equal to it. What goes along
 * with it leads on to others.
 */
function standIn(
  constraints: readonly Constraint[],
  gone: Place,
  isGoing: (place: Place) => boolean,
  tie: number = Kind.COINCIDENCE,
): Place | undefined {
  const ties = constraints.filter(({ type, status }) => type === tie && !status);
  const going = [gone];
  for (const place of going) {
    const tied = ties.flatMap(({ on }) => (on.some(other => isSamePlace(other, place)) ? on : []));
    const left = tied.find(other => other.id !== gone.id && !isGoing(other));
    if (left) return left;
    going.push(...tied.filter(other => !going.some(known => isSamePlace(known, other))));
  }
  return undefined;
}

/** Two that are bound in this way to a third are bound so to each other. */
export const shared: readonly number[] = [Kind.COINCIDENCE, Kind.EQUAL_LENGTH, Kind.EQUAL_RADIUS];

/**
 * A constraint when places are going. Ends that were joined to the same point stay together without it, and curves that were
 * equal to the same one stay equal. The corner of a polygon stays as long as one of its two sides ends there; later the
 * centre stands for it.
 */
export function handedOn(
  constraints: readonly Constraint[],
  one: Constraint,
  isGoing: (place: Place) => boolean,
): Constraint {
  if (!one.on.some(isGoing)) return one;
  // Sides that have been cut are named by their ends. What never held binds nothing.
  if (shared.includes(one.type) && one.on.length === 2 && !one.status) {
    const earlier = constraints.slice(0, constraints.indexOf(one));
    const [first, second] = one.on;
    // Where earlier ones bind the two to each other already, they go on doing so.
    if (first && standIn(earlier, first, place => !isSamePlace(place, second), one.type)) return one;
    const on = one.on.map(place => (isGoing(place) && standIn(earlier, place, isGoing, one.type)) || place);
    const next = { ...one, on };
    // Two signs would lie on each other, and whoever deletes one would find them still bound.
    return constraints.some(other => other !== one && bindsSame(other, next)) ? one : next;
  }
  if (ofEnds.includes(one.type)) {
    // What goes as a whole takes its sizes along.
    const isAlone = one.on.filter(isGoing).length === 1;
    const on = one.on.map(
      place => (isAlone && isGoing(place) && standIn(constraints, place, isGoing)) || place,
    );
    return { ...one, on };
  }
  const [circle, ...corners] = one.on;
  if (one.type !== Kind.REGULAR || !circle) return one;
  const gone: Place = { id: circle.id, snap: Snap.CENTER };
  const left = corners.map(corner =>
    isGoing(corner) ? (standIn(constraints, corner, isGoing) ?? gone) : corner,
  );
  const first = left.findIndex(({ snap }) => snap !== Snap.CENTER);
  // They are counted from one that is there.
  return first < 0 ? one : { ...one, on: [circle, ...left.slice(first), ...left.slice(0, first)] };
}
