// How a dimension is drawn: the points that it measures, and where its text stands.
import { add, between, cross, minus, times, unit, type Vec2 } from '../geometry/flat.ts';
import { numbers, place, turn } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { at, nearest, roundOf, type Spot } from '../sketchShapes/shapes.ts';
import { isWhole, pointOf, Snap } from '../sketchShapes/spots.ts';
import { type Constraint, type SketchData, Verdict } from '../state/sketch.ts';
import { Along, heading, Kind, measure } from './solving/constraints.ts';
import { spotsOf } from './solving/settle.ts';

const isLine = (spot: Spot) => spot.shape.kind === 'line' && isWhole(spot);

/** Where the endless lines cross. */
function vertexOf(a: Spot, b: Spot): Vec2 {
  const [from, other] = [at(a.shape, 0), at(b.shape, 0)];
  const [along, across] = [heading(a), heading(b)];
  const turn = cross(along, across);
  if (Math.abs(turn) < 1e-9) return between(from, other);
  return add(from, times(along, cross(minus(other, from), across) / turn));
}

/** The two points between which it is drawn. A radius begins at the centre, an angle at its corner. */
export function measuredPoints(type: number, spots: readonly Spot[]): readonly [Vec2, Vec2] {
  const [a, b] = spots;
  if (!a)
    return [
      [0, 0],
      [0, 0],
    ];
  if (type === Kind.RADIUS) return [roundOf(a.shape)?.center ?? [0, 0], at(a.shape, 0.5)];
  if (!b) return [at(a.shape, 0), at(a.shape, 1)];
  if (type === Kind.ANGLE) return [vertexOf(a, b), vertexOf(a, b)];
  const foot = (line: Spot, point: Vec2) => at(line.shape, nearest(line.shape, point));
  if (isLine(a)) {
    const point = isLine(b) ? at(b.shape, 0.5) : pointOf(b);
    return [foot(a, point), point];
  }
  return [pointOf(a), isLine(b) ? foot(b, pointOf(a)) : pointOf(b)];
}

/** The text keeps its way from here. A circle that grows pushes none about. */
export function anchorOf(type: number, spots: readonly Spot[]): Vec2 {
  const [from, to] = measuredPoints(type, spots);
  return type === Kind.RADIUS ? from : between(from, to);
}

const names: Readonly<Record<number, string>> = { [Along.X]: 'Horizontal', [Along.Y]: 'Vertical' };

function nameOf({ type, along = Along.SHORTEST }: Constraint, spots: readonly Spot[]): string {
  if (type === Kind.ANGLE) return 'ANGLE';
  if (type === Kind.RADIUS) return 'Radius';
  if (spots.length === 2 && spots.every(isLine)) return 'PAR2LINES';
  return names[along] ?? 'Diagonal';
}

/** The ends of a line as an angle reads it: from the corner to where it opens. */
const opening = (spot: Spot): Vec2[] => [0, 1].map(t => at(spot.shape, spot.snap === Snap.START ? 1 - t : t));

/** Two points for each thing that is measured. */
function definingPoints(type: number, spots: readonly Spot[]): Vec2[] {
  // A circle as an arc that almost closes: its text needs no arc to lead to it.
  if (type === Kind.RADIUS)
    return spots.flatMap(({ shape }) => [at(shape, 0), at(shape, shape.kind === 'circle' ? 0.9999 : 1)]);
  if (type === Kind.ANGLE) return spots.flatMap(opening);
  return spots.flatMap(spot =>
    isLine(spot) ? [at(spot.shape, 0), at(spot.shape, 1)] : [pointOf(spot), pointOf(spot)],
  );
}

export function dimensionData(
  dimension: Constraint,
  { frame, curves }: SketchData,
): Plain<'DimensionDataMessage'> {
  const { type, along, text = [0, 0], value, variable, status } = dimension;
  const bound = spotsOf(curves, dimension).map((spot, i) => ({ ...spot, id: dimension.on[i]?.id ?? 0 }));
  const [a, b] = bound;
  // Angles are drawn counter-clockwise from the first line to the second.
  if (type === Kind.ANGLE && a && b && cross(heading(a), heading(b)) < 0) bound.reverse();
  const measured = measuredPoints(type, bound);
  const [x, y] =
    along === Along.X ? [1, 0] : along === Along.Y ? [0, 1] : unit(minus(measured[1], measured[0]));
  const space = (at: Vec2) => place(frame, [...at, 0]);
  return {
    Type: nameOf(dimension, bound),
    Value: status === undefined && value !== undefined ? value : measure(type, bound, along),
    DimVariable: variable,
    Direction: turn(frame, [x, y, 0]),
    Position: space(add(anchorOf(type, bound), text)),
    RefPlane: numbers(frame),
    GeomPnts: definingPoints(type, bound).flatMap(space),
    CenterPnt: space(measured[0]),
    Status: status ?? Verdict.FREE,
    Geometries: bound.map((spot, i) => ({
      GeomId: spot.id,
      SnapType: type === Kind.ANGLE || isLine(spot) ? Snap.ALL : spot.snap,
      PickPnt: space(measured[i] ?? [0, 0]),
    })),
  };
}
