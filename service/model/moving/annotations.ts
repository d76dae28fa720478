// Dimensions and labels go along with the faces on which they stand. If only one end of a dimension does, it is measured
// anew.
import type { Plain } from '../records.ts';
import {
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
} from '../vector.ts';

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
  const { Type = '', GeomPnts = [], Position = [], Direction, RefPlane } = annotation;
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
      RefPlane: RefPlane && numbers(within(frame, frameOf(RefPlane))),
    };
  const shift = times(minus(spots.reduce(add), ends.reduce(add)), 1 / ends.length);
  if (isLabel) return along(annotation, point => add(point, shift));
  return measured({ ...along(annotation, follow), Position: add(pointAt(Position, 0), shift) });
}

function along(annotation: Annotation, way: Way): Annotation {
  const move = (points?: ArrayLike<number>) => points && pointsOf(points).flatMap(way);
  return {
    ...annotation,
    GeomPnts: move(annotation.GeomPnts),
    CenterPnt: move(annotation.CenterPnt),
    Position: move(annotation.Position),
    Geometries: annotation.Geometries?.map(piece => ({ ...piece, PickPnt: move(piece.PickPnt) })),
  };
}

/** Round walls keep their size. */
function measured(annotation: Annotation): Annotation {
  const { Type = '', GeomPnts = [], Direction = [] } = annotation;
  if (Type === 'Radius' || Type === 'Diameter') return annotation;
  const [from = [0, 0, 0], to = from, start = from, end = to] = pointsOf(GeomPnts);
  // It no longer has the size that a variable has given it.
  const free = { ...annotation, DimVariable: undefined };
  if (Type === 'ANGLE') {
    const [one, other] = [minus(to, from), minus(end, start)];
    return { ...free, Value: (Math.atan2(size(cross(one, other)), dot(one, other)) * 180) / Math.PI };
  }
  const way = minus(end, from);
  const direction = Type === 'Diagonal' ? unit(way) : pointAt(Direction, 0);
  return { ...free, Direction: direction, Value: Math.abs(dot(way, direction)) };
}
