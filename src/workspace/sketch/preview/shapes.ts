// What the drawing tools show while the user draws, in the sketch's own coordinates. A tool's preview is a list of these.
import { EllipseCurve, Vector3 } from 'three';
import { isClockwise, roundThrough } from '../../scene/sketchPlane/rounds.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';

type Points = readonly Vector3[];

export interface Shape {
  lines?: readonly Points[];
  /** For what helps to construct and won't be drawn. */
  dashes?: readonly Points[];
  /** Points of what will be drawn: its ends, its centre. */
  points?: Points;
  /** Places through which its lines run. They show like points. */
  rim?: Points;
}

const pieces = 100;
/** The finger has snapped, and not just come near. */
const exact = 1e-6;

/** A part of an ellipse, from one angle to another. */
function bow(
  center: Vector3,
  xRadius: number,
  yRadius: number,
  from = 0,
  to = 2 * Math.PI,
  clockwise = false,
  turned = 0,
) {
  const curve = new EllipseCurve(center.x, center.y, xRadius, yRadius, from, to, clockwise, turned);
  return curve.getPoints(pieces).map(({ x, y }) => new Vector3(x, y));
}

const angleOf = (center: Vector3, { x, y }: Vector3) => Math.atan2(y - center.y, x - center.x);

export const segment = (start: Vector3, end: Vector3): Shape => ({
  lines: [[start, end]],
  points: [start, end],
});

export const outline = (...corners: Points): Shape => ({
  lines: [[...corners, ...corners.slice(0, 1)]],
  points: corners,
});

/** Whether a rectangle between two corners has a width and a height. What has snapped to one line is hardly ever exact. */
export const isWide = (a: Vector3, b: Vector3) =>
  Math.min(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) > PointTol;

export function circle(center: Vector3, rim: Vector3): Shape {
  const radius = center.distanceTo(rim);
  return { lines: [bow(center, radius, radius)], points: [center] };
}

/** `major` is an end of its long axis. */
export function ellipse(center: Vector3, major: Vector3, minorRadius: number): Shape {
  const turned = angleOf(center, major);
  const line = bow(center, center.distanceTo(major), minorRadius, 0, 2 * Math.PI, false, turned);
  return { lines: [line], points: [center] };
}

/** Counter-clockwise unless told otherwise. The end gives the direction in which the arc ends. */
export function arc(center: Vector3, start: Vector3, end: Vector3, clockwise = false): Shape {
  const radius = center.distanceTo(start);
  const line = bow(center, radius, radius, angleOf(center, start), angleOf(center, end), clockwise);
  return { lines: [line], points: [center, start, ...line.slice(-1)] };
}

/** The same in dashes and without its points. */
export const dashed = ({ lines }: Shape): Shape => ({ dashes: lines });

/** The arc between two ends that runs through a third point. Points on one line show the line. */
export function arcThrough(start: Vector3, end: Vector3, via: Vector3): Shape {
  const round = roundThrough(start, end, via);
  return round ? arc(round.center, start, end, isClockwise(start, end, via)) : segment(start, end);
}

/** Stands for an arc of which only the ends are known. */
export function quarterArc(start: Vector3, end: Vector3): Shape {
  const half = end.clone().sub(start).divideScalar(2);
  const center = start.clone().add(half).add(new Vector3(half.y, -half.x));
  const { lines } = arc(center, start, end, true);
  return { lines, points: [center, start] };
}

/** The radii of an arc that makes a quarter or a half turn, or only that of its start. */
export function turnLines(center: Vector3, start: Vector3, end: Vector3, both = true): Shape {
  const [from, to] = [start.clone().sub(center).normalize(), end.clone().sub(center).normalize()];
  const slope = from.dot(to);
  const isTurn = Math.abs(slope) < exact || slope < exact - 1;
  return isTurn ? { dashes: [[center, start], ...(both ? [[center, end]] : [])] } : {};
}
