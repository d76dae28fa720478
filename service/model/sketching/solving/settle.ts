// Brings the curves of a sketch to where its constraints want them, and tells what can't be met.
import type { Shape, Spot } from '../../sketchShapes/shapes.ts';
import { pointOf, Snap } from '../../sketchShapes/spots.ts';
import { type Constraint, isAround, type SketchCurve, type SketchData, Verdict } from '../../state/sketch.ts';
import { movedAsSeen } from './asSeen.ts';
import { isDimension, measure } from './constraints.ts';
import { Freedom } from './Freedom.ts';
import { type Attempts, freely, moved } from './giveWay.ts';
import { goingAlong } from './goingAlong.ts';
import { type Group, groupsOf, isSettled, remember, updated } from './groups.ts';
import { numbersOf } from './numbers.ts';
import { Unknowns } from './Unknowns.ts';

const measured = (curves: readonly SketchCurve[], constraint: Constraint): Constraint =>
  isDimension(constraint)
    ? { ...constraint, value: measure(constraint.type, spotsOf(curves, constraint), constraint.along) }
    : constraint;

export const spotsOf = (curves: readonly SketchCurve[], { on }: Pick<Constraint, 'on'>): Spot[] =>
  on.flatMap(({ id, snap, knot, outside }) => {
    const shape = outside ?? curves.find(curve => curve.id === id);
    return shape ? [{ shape, snap, knot }] : [];
  });

/**
 * The sketch with new constraints. Those that can't be met beside the others are marked and left out, until something
 * else gives way.
 */
export function settled(
  sketch: SketchData,
  added: readonly Constraint[] = [],
  attempts = freely,
): SketchData {
  const grown = { ...sketch, constraints: [...sketch.constraints, ...added] };
  const fresh = new Set(added);
  const groups = groupsOf(grown)
    .filter(group => !isSettled(group) || group.constraints.some(one => fresh.has(one)))
    .map(group => settledGroup(group, fresh, attempts));
  const next = updated(grown, groups);
  remember(next);
  return next;
}

function settledGroup(group: Group, added: ReadonlySet<Constraint>, attempts: Attempts): Group {
  const fresh = group.constraints.filter(one => added.has(one));
  const older = group.constraints.filter(one => !added.has(one));
  const sound = older.filter(({ status }) => !status);
  const marked = older.filter(({ status }) => status).map(one => measured(group.curves, one));
  // What was marked before mustn't shut out what the user wants now.
  const doubtful = [...fresh, ...marked].map(({ status: _, ...constraint }) => constraint);
  const constraints = [...sound, ...doubtful];
  const all = movedAsSeen(group.curves, constraints, attempts, fresh);
  if (all) return judged({ curves: goingAlong(group.curves, all, constraints), constraints });

  // A corner that was cut for one of them may break what held before.
  let curves = moved(group.curves, sound, attempts) ?? group.curves;
  const refused: Constraint[] = [];
  for (const constraint of doubtful) {
    // Beside all the others it has just failed, unless something has moved since.
    const hasFailed =
      sound.length + 1 === constraints.length && curves.every((curve, i) => curve === group.curves[i]);
    const next = hasFailed ? undefined : movedAsSeen(curves, [...sound, constraint], attempts, [constraint]);
    if (next) {
      curves = next;
      sound.push(constraint);
    } else refused.push(constraint);
  }
  return judged({ curves, constraints: sound }, refused);
}

/**
 * Whether a dimension has the least or greatest value that the others allow. It decides where the curves are, although a small
 * step of them doesn't change it.
 */
function isExtreme(dimension: Constraint, { curves, constraints }: Group): boolean {
  const unknowns = new Unknowns(curves);
  const beside = unknowns.curvesAt(unknowns.numbers.map((value, i) => value + 0.1 * Math.sin(i)));
  const others = constraints.filter(one => one !== dimension);
  const elsewhere = moved(beside, others);
  const { value = 0 } = dimension;
  return elsewhere !== undefined && Math.abs((measured(elsewhere, dimension).value ?? value) - value) > 1e-6;
}

/** Tells of each curve whether it can still move, and of each dimension whether it decides anything. */
function judged({ curves, constraints }: Group, refused: readonly Constraint[] = []): Group {
  const unknowns = new Unknowns(curves);
  const freedom = new Freedom(unknowns.numbers);
  // What is drawn counts before what is measured.
  const inOrder = [...constraints.filter(one => !isDimension(one)), ...constraints.filter(isDimension)];
  const idle = new Set(
    inOrder.filter(
      one =>
        !freedom.take(unknowns.equation(one, constraints)) &&
        isDimension(one) &&
        !isExtreme(one, { curves, constraints }),
    ),
  );
  // What the others leave open and still can't be met is impossible in itself.
  const isDecided = (one: Constraint) => !isAround(one) && freedom.holds(unknowns.equation(one, constraints));
  const all = [
    ...constraints.map(one => (idle.has(one) ? { ...one, status: Verdict.OVER } : one)),
    ...refused.map(one => ({
      ...measured(curves, one),
      status: isDecided(one) ? Verdict.OVER : Verdict.FAILED,
    })),
  ];
  const marks = new Map(
    all.flatMap(({ on, status }) => (status ? on.map(({ id }) => [id, status] as const) : [])),
  );
  const stateOf = (id: number, of: (shape: Shape) => readonly number[]) =>
    freedom.holds(unknowns.quantity(id, of)) ? Verdict.FIXED : Verdict.FREE;
  const withStates = (curve: SketchCurve): SketchCurve => {
    const own = marks.get(curve.id) ?? stateOf(curve.id, numbersOf);
    const points = snapsOf(curve).map(snap => stateOf(curve.id, shape => pointOf({ shape, ...snap })));
    const states = [own, ...points];
    return states.join() === curve.states?.join() ? curve : { ...curve, states };
  };
  return { constraints: all, curves: curves.map(withStates) };
}

/** The points whose states a client shows, in its order. */
function snapsOf({ kind, points }: Shape): Omit<Spot, 'shape'>[] {
  if (kind === 'spline') return points.map((_, knot) => ({ snap: Snap.KNOT, knot }));
  const quarters = kind === 'ellipse' ? [0, 1, 2, 3].map(i => Snap.QUARTER + i) : [];
  return [Snap.START, Snap.END, Snap.CENTER, ...quarters].map(snap => ({ snap }));
}
