// What follows a curve under a finger, and what stays.
import { add, cross, unit, type Vec2 } from '../../geometry/flat.ts';
import { carried, slopeAt } from '../../sketchShapes/shapes.ts';
import { isEnd, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve, SketchData } from '../../state/sketch.ts';
import { seenIn } from './asSeen.ts';
import { Kind } from './constraints.ts';
import { type Ease, easeIn, type IsPulled } from './ease.ts';
import { turnedBack } from './folds.ts';
import { goingAlong, shiftOf } from './goingAlong.ts';
import { groupsOf, tiedTo, updated } from './groups.ts';
import { farthest, free, isSound, mover, radiusOf, wayOf } from './mover.ts';
import { AT_RADIUS, numbersOf } from './numbers.ts';
import { demandsOf, type Finger, reaching } from './reaching.ts';
import { solvePulled } from './solver.ts';
import { unmetIn } from './Unknowns.ts';

type Curves = readonly SketchCurve[];

const none: ReadonlySet<number> = new Set();

/** Others don't follow a finger but are flung away if they go this many times as far. */
const FLUNG = 10;

/** As long as only ends and centres are concerned, these are straight. */
const straight: readonly number[] = [
  Kind.COINCIDENCE,
  Kind.SAME_X,
  Kind.SAME_Y,
  Kind.HORIZONTAL,
  Kind.VERTICAL,
];

/** A curve before and after a finger pulled it, among those that are bound to it. */
type Pull = {
  readonly curves: Curves;
  readonly before: SketchCurve;
  readonly pulled: SketchCurve;
  readonly constraints: readonly Constraint[];
  /** It has moved as a whole. */
  readonly isWhole: boolean;
  readonly way: number;
  /** Equal rounds, mirrored ones and offsets grow along with a rim. */
  readonly rims: ReadonlySet<number>;
};

/** Everything changes as it does under a finger, but for rims: about centres that hardly move, they grow easily. */
function easeFor({ constraints, rims }: Pull, isPulled: IsPulled = () => false): Ease {
  const ease = easeIn(constraints, none, isPulled);
  return (curve, i) => {
    if (isPulled(curve, i) || !rims.has(curve.id) || curve.kind === 'line') return ease(curve, i);
    return i < AT_RADIUS ? 1e-3 : 1;
  };
}

/** Whether rounds that nobody pulls keep their radius. */
function isCalm(pull: Pull, now: Curves): boolean {
  const growing = new Set([...pull.rims, ...tiedTo([pull.pulled.id], pull.constraints, [Kind.REGULAR])]);
  return now.every((curve, i) => {
    const radius = radiusOf(pull.curves[i] ?? curve);
    return growing.has(curve.id) || Math.abs(radiusOf(curve) - radius) < 1e-6 * radius + 1e-9;
  });
}

/** Brings the curve to the finger, if the others can follow. */
function reached(
  pull: Pull,
  demands: readonly (readonly Constraint[])[],
  attempts: readonly (readonly Constraint[])[],
): Curves | undefined {
  const ease = easeFor(pull);
  let spare: Curves | undefined;
  for (const held of attempts)
    for (const demand of demands) {
      const result = reaching(pull.curves, [...held, ...demand], ease);
      if (!result || farthest(pull.curves, result) > 5 * pull.way) continue;
      if (isCalm(pull, result)) return result;
      spare ??= result;
    }
  return spare;
}

/** Whether a curve comes nearer to where a finger pulls it. */
function isFollowing({ before, pulled }: Pull, now: SketchCurve | undefined): boolean {
  const was = numbersOf(before);
  const wayTo = (shape: SketchCurve) => numbersOf(shape).map((value, i) => value - (was[i] ?? 0));
  const [wanted, made] = [wayTo(pulled), wayTo(now ?? before)];
  const product = wanted.reduce((sum, value, i) => sum + value * (made[i] ?? 0), 0);
  return product > 1e-3 * Math.hypot(...wanted) ** 2;
}

/**
 * Brings the curve as near to the finger as the others can follow. First the sides of outlines do, so that nothing is measured from a
 * side that leans only because its other end lags behind. Nothing turns over for it, and nothing else moves in vain.
 */
function near(pull: Pull, constraints: readonly Constraint[]): Curves | undefined {
  const { before, pulled, way } = pull;
  const curves = pull.curves.map(curve => (curve === before ? pulled : curve));
  const bent = new Set(curves.filter(({ kind }) => kind !== 'line' && kind !== 'circle').map(({ id }) => id));
  const first = constraints.filter(
    ({ type, on }) => straight.includes(type) && !on.some(({ id }) => bent.has(id)),
  );
  const [was, is] = [numbersOf(before), numbersOf(pulled)];
  const ease = easeFor(
    pull,
    ({ id }, i) => id === pulled.id && Math.abs((is[i] ?? 0) - (was[i] ?? 0)) > 1e-9,
  );
  const dragging = { solving: solvePulled, before: pull.curves };
  const start = mover(curves, first, undefined, ease, dragging)(free) ?? curves;
  const result = mover(start, constraints, undefined, ease, dragging)(free);
  if (!result || farthest(pull.curves, result) > 1.2 * way) return undefined;
  const isUnfolded = turnedBack(pull.curves, result, none).size === 0;
  return isUnfolded &&
    isFollowing(
      pull,
      result.find(({ id }) => id === pulled.id),
    )
    ? result
    : undefined;
}

/** Whether a line hangs at one end, about which it turns. A side between two others keeps its direction. */
function isTurning({ before, pulled, constraints, isWhole }: Pull): boolean {
  if (before.kind !== 'line' || before.isGuide) return false;
  const [was, is] = [before, pulled].map(line => unit(slopeAt(line, 0))) as [Vec2, Vec2];
  if (!isWhole) return Math.abs(cross(was, is)) > 1e-6;
  const joined = constraints.flatMap(({ type, on }) => (type === Kind.COINCIDENCE ? on : []));
  const isJoined = (end: number) => joined.some(({ id, snap }) => id === pulled.id && snap === end);
  return !isJoined(Snap.START) || !isJoined(Snap.END);
}

/** Two lines that an arc leads smoothly into each other needn't lean for a finger at its end, just as level ones don't. */
function coursesBeside({ curves, pulled, constraints }: Pull): Constraint[] {
  const own = constraints.filter(({ on }) => on.some(({ id }) => id === pulled.id));
  const touched = tiedTo([pulled.id], own, [Kind.TANGENT]);
  const lines = curves.filter(({ id, kind }) => kind === 'line' && touched.has(id));
  if (lines.length < 2) return [];
  return lines.map(outside => ({
    id: 0,
    type: Kind.PARALLEL,
    on: [
      { id: outside.id, snap: Snap.ALL },
      { id: 0, snap: Snap.ALL, outside },
    ],
  }));
}

/** The curves after one of them was pulled, if the others can follow. */
function followed(pull: Pull, finger: Finger | undefined): Curves | undefined {
  const { curves, before, pulled, constraints, isWhole } = pull;
  const turns = isTurning(pull);
  const seen = seenIn(curves, constraints, turns ? [pulled] : []);
  const asSeen = [...constraints, ...seen];
  // Who pulls a side as a whole doesn't want to see others lean.
  const isSide = isWhole && pulled.kind === 'line' && !turns;
  const demands = finger ? demandsOf(before, pulled, finger, turns) : [];
  const courses = finger && isEnd(finger) ? coursesBeside(pull) : [];
  const attempts = isSide || seen.length === 0 ? [asSeen] : [asSeen, constraints];
  if (courses.length > 0) attempts.unshift([...asSeen, ...courses]);
  const result = reached(pull, demands, attempts);
  if (result) return result;
  const nearest = near(pull, constraints);
  if (nearest && unmetIn(nearest, seen).length === 0) return nearest;
  const kept = near(pull, asSeen);
  if (!nearest || isSide) return kept;
  return kept && wayOf(kept, pulled) < wayOf(nearest, pulled) + 1e-3 ? kept : nearest;
}

/** Moves others after a curve that was pulled, as far as they are bound to it. They hold it back where they can't follow. */
export function pulled(sketch: SketchData, curve: SketchCurve, finger?: Finger): SketchData {
  const group = groupsOf(sketch).find(({ curves }) => curves.some(({ id }) => id === curve.id));
  const before = group?.curves.find(({ id }) => id === curve.id);
  if (!group || !before || !isSound(curve)) return sketch;
  const constraints = group.constraints.filter(({ status }) => !status);
  const way = wayOf([before], curve);
  const shift = shiftOf(before, curve);
  const isWhole = shift !== undefined && wayOf([carried(before, point => add(point, shift))], curve) < 1e-6;
  const taken = (now: Curves) => (isWhole ? goingAlong(group.curves, now, constraints, before.id) : now);
  const alone = taken(group.curves.map(other => (other === before ? curve : other)));
  const isDone = unmetIn(alone, [...constraints, ...seenIn(group.curves, constraints)]).length === 0;
  const isRim = !isWhole && Math.abs(radiusOf(curve) - radiusOf(before)) > 1e-9;
  const rims = isRim
    ? tiedTo([curve.id], constraints, [Kind.EQUAL_RADIUS, Kind.OFFSET, Kind.SYMMETRY])
    : none;
  const pull = { curves: group.curves, before, pulled: curve, constraints, isWhole, way, rims };
  const result = isDone ? alone : followed(pull, finger);
  if (!result) return sketch;
  const curves = isDone ? alone : taken(result);
  const far = farthest(group.curves, curves);
  // The solver may still round where a finger is back at its start.
  if (far > FLUNG * way + 1e-3) return sketch;
  // What can't move still gives way a little, which nobody sees.
  return updated(sketch, [{ curves: far > 1e-6 * way ? curves : group.curves, constraints: [] }]);
}
