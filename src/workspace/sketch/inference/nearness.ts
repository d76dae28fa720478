// When does the user mean it? All points are in the sketch's own coordinates, `reach` is what a finger may miss by.
import type { Vector3 } from 'three';
import { computPerpendPnt } from '../../scene/sketchPlane/lines.ts';
import type { Round } from '../preview/rounds.ts';
import type { Candidate } from './candidates.ts';

type Line = readonly [Vector3, Vector3];
type Path = Pick<Candidate, 'line' | 'round'>;

const across = (a: Vector3, b: Vector3) => a.x * b.y - a.y * b.x;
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

/** The end of the segment is hardly off the direction of the line. */
export function isParallel([from, to]: Line, [start, end]: Line, reach: number): boolean {
  const [way, direction] = [to.clone().sub(from), end.clone().sub(start).normalize()];
  return way.length() > reach && Math.abs(across(way, direction)) < reach;
}

export function isPerpendicular([from, to]: Line, [start, end]: Line, reach: number): boolean {
  const [way, direction] = [to.clone().sub(from), end.clone().sub(start).normalize()];
  return way.length() > reach && Math.abs(way.dot(direction)) < reach;
}

/** Never from inside the circle. */
export function isTangent([from, to]: Line, { center, radius }: Round, reach: number): boolean {
  if (from.distanceTo(center) < radius - 1e-5 || from.distanceTo(to) < reach) return false;
  return (
    touchesLine({ center, radius }, [from, to], reach) &&
    to.clone().sub(from).dot(center.clone().sub(from)) > 0
  );
}

export function touchesLine({ center, radius }: Round, [start, end]: Line, reach: number): boolean {
  const foot = computPerpendPnt(start, end.clone().sub(start), center);
  return Math.abs(foot.distanceTo(center) - radius) < reach;
}

/** From outside or from inside. */
export function touchesRound(a: Round, b: Round, reach: number): boolean {
  const distance = a.center.distanceTo(b.center);
  return (
    Math.abs(a.radius + b.radius - distance) <= reach ||
    Math.abs(Math.abs(a.radius - b.radius) - distance) <= reach
  );
}

/** From one curve to the other and back, a point comes to the nearest place where they cross. */
export function crossingOf(a: Path, b: Path, near: Vector3): Vector3 {
  let place = near;
  for (let i = 0; i < 50; i++) place = nearestOn(b, nearestOn(a, place));
  return place;
}

/** The place itself for a curve that is neither straight nor round. */
export function nearestOn({ line, round }: Path, to: Vector3): Vector3 {
  if (line) return computPerpendPnt(line[0], line[1].clone().sub(line[0]), to);
  if (!round) return to;
  return to.clone().sub(round.center).setLength(round.radius).add(round.center);
}
