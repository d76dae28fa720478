// Dimensions and labels go along with the faces on which they stand.
// If only one end of a dimension does, it is measured anew.
import {
  across,
  add,
  cross,
  dot,
  type Frame,
  frameOf,
  minus,
  numbers,
  place,
  pointAt,
  pointsOf,
  size,
  times,
  turn,
  unit,
  type Vec3,
  within,
} from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';

type Annotation = Plain<'DimensionDataMessage'>;
/** Where a point of the model goes. */
type Way = (point: Vec3) => Vec3;

/** In millimetres. */
const exactly = 1e-6;

/**
 * Undefined if it stays as it is. The frame tells how the picked faces move, `follow` where each point of the model
 * goes.
 */
export function movedAnnotation(annotation: Annotation, frame: Frame, follow: Way): Annotation | undefined {
  const { Type = '', GeomPnts = [], Direction, RefPlane = [] } = annotation;
  const isLabel = Type === 'Text' || Type.startsWith('Label');
  // Of a label only the tip of its leader stands on the model.
  const ends = pointsOf(GeomPnts).slice(0, isLabel ? 1 : undefined);
  const spots = ends.map(follow);
  const areGoing = (way: Way) => ends.every((end, i) => size(minus(spots[i] ?? end, way(end))) < exactly);
  if (areGoing(end => end)) return undefined;
  if (areGoing(end => place(frame, end)))
    return {
      ...along(annotation, point => place(frame, point)),
      Direction: Direction && turn(frame, pointAt(Direction, 0)),
      RefPlane: numbers(within(frame, frameOf(RefPlane))),
    };
  const shift = times(minus(spots.reduce(add), ends.reduce(add)), 1 / ends.length);
  if (isLabel) return along(annotation, point => add(point, shift));
  const plane = planeOf(spots, frameOf(RefPlane), frame);
  const beside = (point: Vec3) => onto(plane, add(point, shift));
  return measured(along(annotation, follow, beside), plane);
}

/** Moves the points on the model in one way, and in another one the text and the middle of a hole. */
function along(annotation: Annotation, way: Way, beside = way): Annotation {
  const move = (points?: ArrayLike<number>, to = way) => points && pointsOf(points).flatMap(to);
  return {
    ...annotation,
    GeomPnts: move(annotation.GeomPnts),
    CenterPnt: move(annotation.CenterPnt, isRound(annotation) ? beside : way),
    Position: move(annotation.Position, beside),
    Geometries: annotation.Geometries?.map(piece => ({ ...piece, PickPnt: move(piece.PickPnt) })),
  };
}

const isRound = ({ Type }: Annotation) => Type === 'Radius' || Type === 'Diameter';

const onto = ({ z, origin }: Frame, point: Vec3): Vec3 =>
  minus(point, times(z, dot(minus(point, origin), z)));

/** A dimension is drawn in the plane in which its ends lie. The faces may have taken that along. */
function planeOf(ends: readonly Vec3[], before: Frame, frame: Frame): Frame {
  const after = within(frame, before);
  const holds = (plane: Frame) => ends.every(end => size(minus(end, onto(plane, end))) < exactly);
  return holds(after) && !holds(before) ? after : before;
}

function measured(annotation: Annotation, plane: Frame): Annotation {
  const drawn = { ...annotation, RefPlane: numbers(plane) };
  // Round walls keep their size.
  if (isRound(annotation)) return drawn;
  const { Type = '', GeomPnts = [], Direction = [] } = annotation;
  const [from = [0, 0, 0], to = from, start = from, end = to] = pointsOf(GeomPnts);
  if (Type === 'ANGLE') {
    const [one, other] = [minus(to, from), minus(end, start)];
    return resized(drawn, (Math.atan2(size(cross(one, other)), dot(one, other)) * 180) / Math.PI);
  }
  const way = minus(end, from);
  const direction = unit(Type === 'Diagonal' ? way : across(plane.z, pointAt(Direction, 0)));
  return resized({ ...drawn, Direction: direction }, Math.abs(dot(way, direction)));
}

/** With another size it no longer has the one that a variable has given it. */
const resized = (annotation: Annotation, size: number): Annotation =>
  Math.abs(size - (annotation.Value ?? 0)) < exactly
    ? annotation
    : { ...annotation, Value: size, DimVariable: undefined };
