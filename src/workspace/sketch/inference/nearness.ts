// Decides whether the user means a place that his finger only comes near to. All points are in the sketch's own
// coordinates, and `reach` is how far the finger may miss.
import { MathUtils, type Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import {
  computPerpendPnt,
  computTangentNearPnt,
  isEqualPoint,
  nearestOnChain,
} from '../../scene/sketchPlane/lines.ts';
import { isPntOnArc } from '../../scene/sketchPlane/membership.ts';
import { getCurAngletol, getCurDistol, PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { Candidate } from './candidates.ts';

export type Line = readonly [Vector3, Vector3];
export type Path = Pick<Candidate, 'line' | 'round' | 'chain'>;

const diagonal = Math.SQRT1_2;

/** Nearly on one height, and more beside than above each other. */
export function isLevel(a: Vector3, b: Vector3, reach: number): boolean {
  const off = Math.abs(a.y - b.y);
  return off < reach && off < diagonal * a.distanceTo(b);
}

export function isPlumb(a: Vector3, b: Vector3, reach: number): boolean {
  const off = Math.abs(a.x - b.x);
  return off < reach && off < diagonal * a.distanceTo(b);
}

/** The smaller angle between two lines, in degrees. */
function slantBetween(a: Vector3, b: Vector3): number {
  const angle = MathUtils.radToDeg(a.angleTo(b));
  return Math.min(angle, 180 - angle);
}

/** How many degrees the user may be off, given how far he may miss a point. */
const slack = (reach: number) => (getCurAngletol() * reach) / getCurDistol();

/** A place on the line through `from` along `direction`, if the segment hardly leaves it. */
export function alongDirection([from, to]: Line, direction: Vector3, reach: number): Vector3 | undefined {
  const isNear = slantBetween(to.clone().sub(from), direction) <= slack(reach);
  return isNear && !isEqualPoint(from, to) ? computPerpendPnt(from, direction, to) : undefined;
}

/**
 * A place on a tangent, if the segment hardly leaves it and reaches the circle. Never from inside the circle, nor to a
 * missing part of an arc.
 */
export function alongTangent(
  [from, to]: Line,
  { element, round }: Candidate,
  reach: number,
): Vector3 | undefined {
  if (!round || isEqualPoint(from, to)) return undefined;
  const { center, radius, isArc } = round;
  const place = computTangentNearPnt(
    from,
    center,
    radius,
    to,
    touch => !isArc || isPntOnArc(fromXoy(touch), element),
  );
  if (!place) return undefined;
  const [way, toCenter] = [place.clone().sub(from), center.clone().sub(from)];
  // Away from the circle the line would touch it only if it ran backwards.
  const isAhead = from.distanceTo(center) - radius < PointTol || way.dot(toCenter) > 0;
  const touch = computPerpendPnt(from, way, center);
  const isReached =
    from.distanceTo(touch) < from.distanceTo(to) || Math.abs(to.distanceTo(center) - radius) < reach;
  return isAhead && isReached ? alongDirection([from, to], way, reach) : undefined;
}

/** The nearest place on a curve. Lines and arcs count beyond their ends, too. */
export function nearestOn({ line, round, chain = [] }: Path, to: Vector3): Vector3 {
  if (line) return computPerpendPnt(line[0], line[1].clone().sub(line[0]), to);
  if (!round) return nearestOnChain(chain, to) ?? to;
  return to.clone().sub(round.center).setLength(round.radius).add(round.center);
}
