// What each kind of constraint demands of the shapes that it binds: errors that are to become zero.
import { Refusal } from '../../commands/command.ts';
import {
  add,
  cross,
  distance,
  dot,
  FULL,
  left,
  minus,
  size,
  times,
  toward,
  unit,
  type Vec2,
} from '../../geometry/flat.ts';
import { beside } from '../../sketchShapes/beside.ts';
import {
  at,
  carried,
  countOf,
  type Line,
  line,
  nearest,
  type Round,
  roundOf,
  type Shape,
  type Spot,
  slopeAt,
} from '../../sketchShapes/shapes.ts';
import { away, isWhole, pointOf, Snap } from '../../sketchShapes/spots.ts';
import type { SketchCurve } from '../../state/sketch.ts';

/** All up to ANGLE are dimensions. */
export const Kind = {
  DISTANCE: 0,
  LENGTH: 1,
  RADIUS: 2,
  ANGLE: 4,
  COINCIDENCE: 5,
  SAME_X: 6,
  SAME_Y: 7,
  POINT_ON_CURVE: 8,
  HORIZONTAL: 10,
  VERTICAL: 11,
  GROUND: 12,
  PARALLEL: 15,
  PERPENDICULAR: 16,
  TANGENT: 17,
  COLLINEAR: 18,
  EQUAL_LENGTH: 20,
  EQUAL_RADIUS: 21,
  OFFSET: 23,
  SYMMETRY: 24,
  PENETRATION: 36,
  CROSS_POINT: 37,
  CONVERT_EDGE: 38,
  /** Binds a circle and the sides of its polygon. Clients don't know this kind, so it has to be hidden. */
  REGULAR: 100,
} as const;

/** The direction in which a distance is measured. */
export const Along = { X: 0, Y: 1, SHORTEST: 3 } as const;

function lineOf({ shape }: Spot): Line {
  if (shape.kind !== 'line') throw new Refusal('请选择直线');
  return shape;
}

function bowOf({ shape }: Spot): Round {
  const round = roundOf(shape);
  if (!round) throw new Refusal('请选择圆/圆弧');
  return round;
}

const alongLine = (spot: Spot): Vec2 => minus(lineOf(spot).points[1], lineOf(spot).points[0]);
const radiusOf = (spot: Spot): number => size(bowOf(spot).x);

const apart = (a: Spot, b: Spot): Vec2 => minus(pointOf(a), pointOf(b));

/**
 * The angle by which two directions miss being parallel. Its sine hardly changes where they are nearly square, and would
 * send lines far away. If they are exactly square, either way round would do, and the little that is added chooses one.
 */
function slant(a: Vec2, b: Vec2): number {
  const [one, other] = [unit(a), unit(b)];
  return Math.atan2(cross(one, other), Math.abs(dot(one, other) + 1e-4));
}

export function differences(a: Shape, b: Shape): number[] {
  // Splines of different numbers of points can't be brought onto each other.
  if (a.points.length !== b.points.length) return [a.points.length - b.points.length];
  return [
    ...a.points.flatMap((point, i) => minus(point, b.points[i] ?? point)),
    ...('size' in a && 'size' in b ? [a.size - b.size] : []),
  ];
}

const sameCircle = (a: Spot, b: Spot): number[] => [
  ...minus(bowOf(a).center, bowOf(b).center),
  radiusOf(a) - radiusOf(b),
];

/** Out of a curve at one of its ends. */
export const outward = ({ shape, snap }: Spot): Vec2 =>
  snap === Snap.START ? times(slopeAt(shape, 0), -1) : slopeAt(shape, 1);

/**
 * Whether a curve leads back from the end of another beside it, and not on. That must not change, however far they move. One that
 * turns aside was meant to lead on.
 */
export const leadsBack = ([a, b]: readonly Spot[]): boolean =>
  a !== undefined && b !== undefined && dot(unit(outward(a)), unit(outward(b))) > 0.3;

/** Where two curves meet at an end of the first, only their directions count: the distance is zero on both sides. */
function tangency(a: Spot, b: Spot, side: boolean): number {
  const [first, second] = isWhole(a) ? [b, a] : [a, b];
  if (!isWhole(second)) {
    const [here, there] = [outward(first), times(outward(second), side ? 1 : -1)];
    return Math.atan2(cross(here, there), dot(here, there));
  }
  if (!isWhole(first))
    return slant(outward(first), slopeAt(second.shape, nearest(second.shape, pointOf(first))));
  const [straight, bow] = a.shape.kind === 'line' ? [a, bowOf(b)] : [b, bowOf(a)];
  if (straight.shape.kind === 'line') {
    const normal = left(unit(alongLine(straight)));
    return Math.abs(away(straight.shape, bow.center)) - Math.hypot(dot(normal, bow.x), dot(normal, bow.y));
  }
  const [outer, inner] = gapsOf(a, b);
  return side ? inner : outer;
}

/** How far two circles are from touching each other from outside, and from inside. */
function gapsOf(a: Spot, b: Spot): readonly [outer: number, inner: number] {
  const [gap, one, other] = [distance(bowOf(a).center, bowOf(b).center), radiusOf(a), radiusOf(b)];
  return [gap - one - other, gap - Math.abs(one - other)];
}

/** True if one circle touches the other from inside. That must not change, however fast they are dragged. */
export function touchInside(a: Spot, b: Spot): boolean {
  if (!roundOf(a.shape) || !roundOf(b.shape)) return false;
  const [outer, inner] = gapsOf(a, b);
  return Math.abs(inner) < Math.abs(outer);
}

export function mirrorAt({ points: [from, to] }: Line): (point: Vec2) => Vec2 {
  const normal = left(unit(minus(to, from)));
  return point => minus(point, times(normal, 2 * dot(normal, minus(point, from))));
}

/** Whether curves lie on each other or would, however long they are. */
function onOneCourse(a: Spot, b: Spot): readonly number[] {
  if (a.shape.kind === 'line') return [slant(alongLine(a), alongLine(b)), away(a.shape, at(b.shape, 0.5))];
  return a.shape.kind === 'ellipse' ? differences(a.shape, b.shape) : sameCircle(a, b);
}

/** Of halves that were cut, only the courses and the ends that are left mirror each other. */
function symmetry(axis: Spot, a: Spot, b: Spot): readonly number[] {
  const mirror = mirrorAt(lineOf(axis));
  const isCut = a.snap === Snap.ON_CURVE;
  if (!isWhole(a) && !isCut) return minus(mirror(pointOf(a)), pointOf(b));
  const image = carried(a.shape, mirror, true);
  if (isCut || image.kind !== b.shape.kind) return onOneCourse({ ...a, shape: image }, b);
  if (image.kind !== 'line') return differences(image, b.shape);
  const [from, to] = image.points;
  const turned: Line = { ...image, points: [to, from] };
  const [one, other] = [differences(image, b.shape), differences(turned, b.shape)];
  return Math.hypot(...one) < Math.hypot(...other) ? one : other;
}

/** What a dimension shows. */
export const measure = (kind: number, spots: readonly Spot[], along?: number): number =>
  Math.abs(signed(kind, spots, along));

/** The sign tells on which side one thing lies of the other. */
export function signed(kind: number, [a, b]: readonly Spot[], along: number = Along.SHORTEST): number {
  if (!a) return 0;
  if (kind === Kind.RADIUS) return radiusOf(a);
  if (kind === Kind.ANGLE && b) {
    const [one, other] = [heading(a), heading(b)];
    return (Math.atan2(cross(one, other), dot(one, other)) * 180) / Math.PI;
  }
  if (b && isWhole(a)) return away(a.shape, isWhole(b) ? at(b.shape, 0.5) : pointOf(b));
  if (b && isWhole(b)) return away(b.shape, pointOf(a));
  const [x, y] = b ? apart(a, b) : alongLine(a);
  return along === Along.X ? x : along === Along.Y ? y : Math.hypot(x, y);
}

/** An angle opens toward one end of each line. */
export const heading = (spot: Spot): Vec2 => times(alongLine(spot), spot.snap === Snap.START ? -1 : 1);

type Errors = (a: Spot, b: Spot, c: Spot, value: number) => readonly number[];

const demands: Readonly<Record<number, Errors>> = {
  [Kind.COINCIDENCE]: apart,
  [Kind.SAME_X]: (a, b) => [apart(a, b)[0]],
  [Kind.SAME_Y]: (a, b) => [apart(a, b)[1]],
  [Kind.POINT_ON_CURVE]: (a, b) => [isWhole(a) ? away(a.shape, pointOf(b)) : away(b.shape, pointOf(a))],
  [Kind.HORIZONTAL]: a => [alongLine(a)[1]],
  [Kind.VERTICAL]: a => [alongLine(a)[0]],
  [Kind.GROUND]: (a, place) => (isWhole(a) ? differences(a.shape, place.shape) : apart(a, place)),
  [Kind.PARALLEL]: (a, b) => [slant(alongLine(a), alongLine(b))],
  [Kind.PERPENDICULAR]: (a, b) => [slant(alongLine(a), left(alongLine(b)))],
  [Kind.TANGENT]: (a, b, _, side) => [tangency(a, b, side === 1)],
  [Kind.COLLINEAR]: onOneCourse,
  [Kind.EQUAL_LENGTH]: (a, b) => [size(alongLine(a)) - size(alongLine(b))],
  [Kind.EQUAL_RADIUS]: (a, b) => [radiusOf(a) - radiusOf(b)],
  [Kind.OFFSET]: (a, b, _, value) => {
    if (a.shape.kind === 'line') return lineOf(b).points.map(end => away(a.shape, end) - value);
    if (b.shape.kind === 'spline')
      return differences(beside(a.shape, value, countOf(b.shape)) ?? a.shape, b.shape);
    return [...minus(bowOf(a).center, bowOf(b).center), radiusOf(b) - radiusOf(a) - value];
  },
  [Kind.SYMMETRY]: symmetry,
  [Kind.PENETRATION]: apart,
  [Kind.CONVERT_EDGE]: (a, edge) => differences(a.shape, edge.shape),
};

/**
 * Each corner is the first one, turned about the centre, which stands for those that are gone. The circle passes through the
 * corners or through the middles of the sides.
 */
function regularity(circle: Spot, first: Spot, others: readonly Spot[], around: boolean): number[] {
  const { center } = bowOf(circle);
  const corner = minus(pointOf(first), center);
  const turn = FULL / (others.length + 1);
  const errors = others.flatMap((other, i) => {
    if (other.snap === Snap.CENTER) return [];
    const [x, y] = toward((i + 1) * turn);
    return minus(pointOf(other), add(center, add(times(corner, x), times(left(corner), y))));
  });
  return [...errors, size(corner) * Math.cos(around ? turn / 2 : 0) - radiusOf(circle)];
}

/** What holds a line in one direction. */
export const levels: readonly number[] = [Kind.HORIZONTAL, Kind.VERTICAL];
/** What may name the ends of a side that was cut. */
export const ofEnds: readonly number[] = [Kind.DISTANCE, Kind.EQUAL_LENGTH, Kind.SAME_X, Kind.SAME_Y];

export const isDimension = ({ type }: { readonly type: number }): boolean => type <= Kind.ANGLE;

const spanning: readonly number[] = [
  Kind.LENGTH,
  Kind.EQUAL_LENGTH,
  Kind.GROUND,
  Kind.SYMMETRY,
  Kind.CONVERT_EDGE,
];

/** Whether a constraint holds a curve from end to end: it can't stay when the curve is cut. */
export function spans(
  {
    type,
    on,
  }: { readonly type: number; readonly on: readonly { readonly id: number; readonly snap: number }[] },
  { id, kind }: Pick<SketchCurve, 'id' | 'kind'>,
): boolean {
  // Beside a line or an arc lies another one, however long. A spline beside other curves follows them from end to end.
  const isFollowed = type === Kind.OFFSET && !['line', 'arc', 'circle'].includes(kind);
  const held = type === Kind.SYMMETRY ? on.slice(1) : on;
  return (
    (isFollowed || spanning.includes(type)) && held.some(place => place.id === id && place.snap === Snap.ALL)
  );
}

const ofSides: Readonly<Record<number, number>> = {
  [Kind.EQUAL_LENGTH]: Snap.ALL,
  [Kind.SAME_X]: Snap.MIDDLE,
  [Kind.SAME_Y]: Snap.MIDDLE,
};

/** A side that has been cut is named by the two places where it ended. */
function uncut(type: number, spots: readonly Spot[]): readonly Spot[] {
  const snap = ofSides[type];
  if (spots.length < 3 || snap === undefined) return spots;
  const others = spots.length % 2;
  const ends = spots.slice(others).map(pointOf);
  const sides = ends.flatMap((to, i) => (i % 2 ? { shape: line(ends[i - 1] ?? to, to), snap } : []));
  return [...spots.slice(0, others), ...sides];
}

/** What is still wrong with a constraint. A dimension has a negative value on the other side of what it is measured from. */
export function errorsOf(
  { type, value = 0, along }: { readonly type: number; readonly value?: number; readonly along?: number },
  spots: readonly Spot[],
): readonly number[] {
  const [a, b, c] = uncut(type, spots) as [Spot, Spot, Spot];
  if (type <= Kind.ANGLE) {
    const error = signed(type, spots, along) - value;
    const lines = type === Kind.DISTANCE && isWhole(a) && isWhole(b);
    return lines ? [error, slant(alongLine(a), alongLine(b))] : [error];
  }
  if (type === Kind.REGULAR) return regularity(a, b, spots.slice(2), value === 1);
  const demand = demands[type];
  if (!demand) throw new Refusal('不支持的约束');
  return demand(a, b, c, value);
}
