// A new circle or arc that nearly touches a curve is drawn so that it does, before the finger lifts. If it were only bound,
// the kernel would move one of them afterwards.
import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { computPerpendPnt, isPntOnLine } from '../../scene/sketchPlane/lines.ts';
import { isPntOnArc } from '../../scene/sketchPlane/membership.ts';
import { isClockwise, type Round } from '../../scene/sketchPlane/rounds.ts';
import { getCurDistol, PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { Candidate } from './candidates.ts';
import { nearestOn } from './nearness.ts';

/** In millimetres. Where curves touch at a common end, rounding may put that place a little beyond the end. */
const slack = 0.01;

/**
 * Moves a point a little, so that the new curve through it touches the other one. Gives nothing where one of them would
 * have to be longer for that. An arc ends at the two points that it runs `over`.
 */
export function ontoTouch(at: Vector3, own: Round, other: Candidate, isArc = false): Vector3 | undefined {
  const reach = getCurDistol();
  const near = touchOf(own, other);
  if (!near || gapOf(own, near) > reach) return undefined;
  const { center, over } = own;
  const rounds = over
    ? centersOver(over, other).map(center => ({ center, radius: center.distanceTo(over[0]) }))
    : [{ center, radius: center.distanceTo(near) }];
  const isTouching = (round: Round) => {
    const touch = touchOf(round, other);
    if (!touch || gapOf(round, touch) > PointTol || !isDrawnAt(touch, other)) return false;
    return !isArc || !over || isOnArc(touch, over, at);
  };
  return rounds
    .filter(isTouching)
    .map(round => nearestOn({ round: { ...round, isArc } }, at))
    .filter(place => place.distanceTo(at) <= reach)
    .sort((a, b) => a.distanceTo(at) - b.distanceTo(at))[0];
}

/** Where the curve would touch the circle, if that were a little larger or smaller. It may lie beyond the curve's ends. */
function touchOf(own: Round, { line, round }: Candidate): Vector3 | undefined {
  if (line) return computPerpendPnt(line[0], line[1].clone().sub(line[0]), own.center);
  if (!round) return undefined;
  const way = own.center.clone().sub(round.center).setLength(round.radius);
  const [one, other] = [round.center.clone().add(way), round.center.clone().sub(way)];
  return gapOf(own, one) < gapOf(own, other) ? one : other;
}

const gapOf = ({ center, radius }: Round, place: Vector3) => Math.abs(center.distanceTo(place) - radius);

const isDrawnAt = (touch: Vector3, { element, points, line, round }: Candidate) =>
  points.some(([, point]) => point.distanceTo(touch) < slack) ||
  (line ? isPntOnLine(touch, ...line) : !round?.isArc || isPntOnArc(fromXoy(touch), element));

const isOnArc = (touch: Vector3, [start, end]: Ends, via: Vector3) =>
  [start, end].some(point => point.distanceTo(touch) < slack) ||
  isClockwise(start, end, touch) === isClockwise(start, end, via);

type Ends = readonly [Vector3, Vector3];

/** The centres of the circles through two points that touch the curve. */
function centersOver([a, b]: Ends, { line, round }: Candidate): Vector3[] {
  const middle = a.clone().add(b).divideScalar(2);
  const half = a.distanceTo(b) / 2;
  const aside = middle
    .clone()
    .set(a.y - b.y, b.x - a.x, 0)
    .normalize();
  // A centre lies `t` beside the middle, so its radius is √(half² + t²). The circle touches a line if that is also the
  // centre's distance from it, `off + slope * t`. For another circle the same holds with other numbers.
  let [off, slope, scale] = [0, 0, 1];
  if (line) {
    const along = line[1].clone().sub(line[0]).normalize();
    const across = along.clone().set(-along.y, along.x, 0);
    [off, slope] = [middle.clone().sub(line[0]).dot(across), aside.dot(across)];
  } else if (round) {
    const way = middle.clone().sub(round.center);
    off = way.lengthSq() - round.radius ** 2 - half ** 2;
    [slope, scale] = [2 * way.dot(aside), 2 * round.radius];
  }
  return roots(slope ** 2 - scale ** 2, off * slope, off ** 2 - (scale * half) ** 2).map(t =>
    middle.clone().addScaledVector(aside, t),
  );
}

/** Solves a t² + 2 b t + c = 0. */
function roots(a: number, b: number, c: number): number[] {
  // Through the end of a line runs only one circle that touches it there. Rounding must not lose that one.
  const root = Math.sqrt(Math.max(0, b * b - a * c));
  const sum = -(b + (b < 0 ? -root : root));
  return [sum / a, c / sum].filter(Number.isFinite);
}
