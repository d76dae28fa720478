// Brings what a finger holds to the finger, and changes as little as it can for that.
import { cross, distance, dot, minus, type Vec2 } from '../../geometry/flat.ts';
import { at, line, nearest, point, type Shape } from '../../sketchShapes/shapes.ts';
import { isEnd, pointOf, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import type { Ease } from './ease.ts';
import { free, mover } from './mover.ts';
import { AT_RADIUS, numbersOf, withNumbers } from './numbers.ts';
import { solveNearest } from './solver.ts';

type Curves = readonly SketchCurve[];

/** Where a finger holds a curve. */
export type Finger = { readonly snap: number; readonly at: Vec2 };

const ends = [Snap.START, Snap.END];

/**
 * What a finger may ask of a curve, the best first: an end or a centre goes with it, a line as a whole or at least up to it, and so
 * does a rim. The other ends of an arc stay, if they can.
 */
export function demandsOf(
  before: SketchCurve,
  pulled: SketchCurve,
  { snap, at: to }: Finger,
  isTurning: boolean,
): Constraint[][] {
  const bound = (type: number, snap: number, outside: Shape, other: number = Snap.POINT): Constraint => ({
    id: 0,
    type,
    on: [
      { id: pulled.id, snap },
      { id: 0, snap: other, outside },
    ],
  });
  const placed = (snap: number, shape = pulled) =>
    bound(Kind.COINCIDENCE, snap, point(pointOf({ shape, snap })));
  if (!['line', 'arc', 'circle'].includes(pulled.kind)) return [];
  if (snap === Snap.CENTER) return [[placed(snap)]];
  const isHeld = isEnd({ snap });
  const reached = bound(Kind.POINT_ON_CURVE, Snap.ALL, point(at(pulled, nearest(pulled, to))));
  if (pulled.kind === 'line') {
    if (isHeld) return [[placed(snap)]];
    const whole = ends.map(end => placed(end));
    const parallel = bound(Kind.PARALLEL, Snap.ALL, line(at(before, 0), at(before, 1)), Snap.ALL);
    if (before.isGuide) return [whole];
    const [along, way] = [minus(at(before, 1), at(before, 0)), minus(at(pulled, 0), at(before, 0))];
    const isAcross = Math.abs(cross(along, way)) > Math.abs(dot(along, way));
    const upTo = [reached, parallel];
    const attempts = isAcross ? [upTo, whole] : [whole, upTo];
    return isTurning ? [...attempts, [reached]] : attempts;
  }
  const demand = isHeld ? placed(snap) : reached;
  const others = ends.filter(end => end !== snap).map(end => placed(end, before));
  return pulled.kind === 'arc' && (isHeld || !before.ofCircle) ? [[demand, ...others], [demand]] : [[demand]];
}

/** How far each number of each curve has moved. A point moves as one, and so does the end of an arc. */
const waysIn = (before: Curves, now: Curves): number[][] =>
  before.map((curve, k) => {
    const after = now[k] ?? curve;
    const numbers = numbersOf(after);
    const ways = numbersOf(curve).map((value, i) => Math.abs((numbers[i] ?? 0) - value));
    return ways.map((way, i) => {
      if (i < AT_RADIUS || curve.kind === 'line') return Math.hypot(way, ways[i ^ 1] ?? 0);
      const [old, end] = [curve.points[i - AT_RADIUS], after.points[i - AT_RADIUS]];
      return curve.kind === 'arc' && i > AT_RADIUS && old && end ? distance(old, end) : way;
    });
  });

/** A curve that has moved, but for those of its numbers that stay. How far around the ends of an arc lie depends on its radius. */
function withSteady(before: SketchCurve, now: SketchCurve, isSteady: (i: number) => boolean): SketchCurve {
  const old = numbersOf(before);
  const isOld = (i: number) => isSteady(i) && !(now.kind === 'arc' && i > AT_RADIUS);
  return withNumbers(
    now,
    numbersOf(now).map((value, i) => (isOld(i) ? (old[i] ?? value) : value)),
  );
}

/** Meets all constraints. What hardly moves for them needn't move at all, if the others can do without. */
export function reaching(curves: Curves, constraints: readonly Constraint[], ease: Ease): Curves | undefined {
  const dragging = { solving: solveNearest, before: curves };
  const first = mover(curves, constraints, undefined, ease, dragging)(free);
  if (!first) return undefined;
  const ways = waysIn(curves, first);
  const most = Math.max(...ways.flat()) / 4;
  if (!ways.flat().some(way => way > 1e-6 && way < most)) return first;
  const waysOf = new Map(curves.map(({ id }, k) => [id, ways[k]]));
  const isCalm = ({ id }: SketchCurve, i: number) => (waysOf.get(id)?.[i] ?? 0) < most;
  const isRadius = (curve: SketchCurve, i: number) =>
    i === AT_RADIUS && curve.kind !== 'line' && isCalm(curve, i);
  for (const isSteady of [isCalm, isRadius]) {
    const start = first.map((curve, k) => withSteady(curves[k] ?? curve, curve, i => isSteady(curve, i)));
    const calmly: Ease = (curve, i) => (isSteady(curve, i) ? 0 : ease(curve, i));
    const result = mover(start, constraints, undefined, calmly, dragging)(free);
    if (result) return result;
  }
  return first;
}
