// The figures that the measuring panel shows, named as it knows them. Lengths are in millimetres, angles in degrees.
import { across, add, cross, dot, minus, size, times, type Vec3 } from '../geometry/vector.ts';
import type { Bit } from './Bit.ts';
import { axes, foot, type Measurable, onPlane, pointFigure, type Ray } from './Measurable.ts';
import { longestWay, shortestWay } from './shortestWay.ts';

type Values = Record<string, number>;

type Way = readonly [Vec3, Vec3];
const long = ([from, to]: Way) => size(minus(to, from));

function nearest(a: Measurable, b: Measurable): Way {
  const planes = a.plane && b.plane && betweenPlanes(a.plane, b.plane);
  if (planes && a.isEndless && b.isEndless) return planes;
  const [one, other] = [a.bits(b.corners), b.bits(a.corners)];
  // Parallel faces are equally near in thousands of places.
  const way = shortestWay(one, other, planes && long(planes));
  const [rim, otherRim] = [rimAt(a, way), rimAt(b, way)];
  return rim || otherRim ? shortestWay(rim ?? one, otherRim ?? other) : way;
}

/**
 * A way that leaves a flat face at a slant starts at its rim. That is exact, while the triangles reach a little into round
 * holes.
 */
function rimAt({ plane, rim }: Measurable, way: Way): readonly Bit[] | undefined {
  const aside = plane ? size(across(plane.along, minus(way[1], way[0]))) : 0;
  // Triangles may lie a little aslant themselves.
  return aside > Math.max(1e-6, long(way) / 100) ? rim?.() : undefined;
}

/** Endless planes are equally near in many places. One beside an origin can be seen. */
function betweenPlanes(a: Ray, b: Ray): Way {
  const toward = across(a.along, b.along);
  const slope = dot(toward, toward);
  if (slope < 1e-12) return [a.at, onPlane(b, a.at)];
  const meeting = add(a.at, times(toward, dot(minus(b.at, a.at), b.along) / slope));
  return [meeting, meeting];
}

/** From centre to centre, or to the nearest point of what has none. */
const betweenCenters = (a: Measurable, b: Measurable): Way | undefined =>
  a.center || b.center ? nearest(centerOf(a, b), centerOf(b, a)) : undefined;

/**
 * A finger may take a hole by its rim or by its wall, so beside a circle a wall counts as its axis. To a flat face the way leads
 * straight, also where that has a hole. Only within its plane it leads to the nearest point.
 */
function centerOf(figure: Measurable, { center, axis }: Measurable): Measurable {
  if (figure.center) return pointFigure(figure.center);
  if (!center || !axis) return figure;
  if (figure.axis) return pointFigure(foot(figure.axis, center));
  if (!figure.plane || isLeaning(figure.plane, axis)) return figure;
  const below = onPlane(figure.plane, center);
  const isFlush = size(minus(below, center)) < 1e-3;
  return isFlush ? figure : pointFigure(below);
}

const isLeaning = (plane: Ray, axis: Ray) =>
  Math.min(Math.abs(dot(plane.along, axis.along)), size(cross(plane.along, axis.along))) > 1e-4;

const farthest = (a: Measurable, b: Measurable): Way => longestWay(a.bits(b.corners), b.bits(a.corners));

/** A distance with its ends, as the lines in the model and the rows of the panel need it. */
function distance(kind: '' | 'Min' | 'Max' | 'Cen', way: Way): Values {
  const delta = minus(way[1], way[0]).map(Math.abs) as unknown as Vec3;
  return {
    [`${kind}Distance`]: long(way),
    ...axes(`Delta${kind}`, delta),
    ...axes(`Point1${kind}`, way[0]),
    ...axes(`Point2${kind}`, way[1]),
  };
}

/** The perpendicular from a point or a parallel figure to the second figure's endless line or plane. */
function vertical(a: Measurable, b: Measurable, [from, to]: Way): Values {
  const carrier = b.line ?? b.plane;
  const own = a.line ?? a.plane;
  if (!carrier || (a.kind !== 'point' && !(own && isAlong(a, b)))) return {};
  const at = b.line ? foot(b.line, from) : onPlane(carrier, from);
  if (size(minus(at, to)) < 1e-6) return {};
  return { VerticalDistance: size(minus(at, from)), ...axes('VerticalPoint', at) };
}

/** The angle between two lines or planes, which is 0 when they are parallel. */
function angleBetween(a: Measurable, b: Measurable): number | undefined {
  const [one, other] = [a.line ?? a.plane, b.line ?? b.plane];
  if (!one || !other) return undefined;
  const turn = (Math.acos(Math.min(1, Math.abs(dot(one.along, other.along)))) * 180) / Math.PI;
  return Boolean(a.line) === Boolean(b.line) ? turn : 90 - turn;
}

const isAlong = (a: Measurable, b: Measurable) => (angleBetween(a, b) ?? 1) < 1e-4;

function between(a: Measurable, b: Measurable): Values {
  const near = nearest(a, b);
  const angle = angleBetween(a, b) ?? 0;
  const centers = betweenCenters(a, b);
  const [one, other] = [a.axis, b.axis];
  const areAxes = one && other && size(cross(one.along, other.along)) < 1e-6;
  return {
    ...(centers
      ? {
          ...distance('Cen', centers),
          ...distance('Min', near),
          ...(!a.isEndless && !b.isEndless && distance('Max', farthest(a, b))),
        }
      : distance('', near)),
    ...vertical(a, b, near),
    ...(areAxes && { AxisDistance: size(minus(foot(one, other.at), other.at)) }),
    ...(angle > 1e-4 && { Angle: angle }),
  };
}

const kinds: readonly Measurable['kind'][] = ['point', 'curve', 'face'];

/**
 * What is measured between two figures doesn't depend on which of them is picked first: a perpendicular leads from a point to
 * a curve and from either to a face, and figures of one kind go by their places.
 */
function inOrder(a: Measurable, b: Measurable): readonly [Measurable, Measurable] {
  const [one, other] = [a, b].map(({ corners }) => corners.flat()) as [number[], number[]];
  const at = one.findIndex((value, i) => value !== other[i]);
  const way = kinds.indexOf(a.kind) - kinds.indexOf(b.kind) || (one[at] ?? 0) - (other[at] ?? 0);
  return way > 0 ? [b, a] : [a, b];
}

/** Measures one figure by itself, two against each other, and adds up figures of one kind. */
export function measure(figures: readonly Measurable[]): Values {
  const [a, b, ...others] = figures;
  if (!a) return {};
  if (!b) return { ...a.values };
  const sum = figures.reduce((total, { extent = Number.NaN }) => total + extent, 0);
  const areAll = (kind: Measurable['kind']) =>
    figures.every(figure => figure.kind === kind) && !Number.isNaN(sum);
  return {
    ...(others.length === 0 && between(...inOrder(a, b))),
    ...(areAll('curve') && { TotalLength: sum }),
    ...(areAll('face') && { Areas: sum }),
  };
}
