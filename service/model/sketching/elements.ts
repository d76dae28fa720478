// The messages that show a sketch: its curves and points, the areas between them, its constraints and dimensions.
import { left, minus, size, unit, type Vec2 } from '../geometry/flat.ts';
import { orient } from '../geometry/mesh.ts';
import { type Frame, place, turn, type Vec3 } from '../geometry/vector.ts';
import { EntityKind, GeometryKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { at, isClosed, lengthOf, polyline, roundOf, type Shape, slopeAt } from '../sketchShapes/shapes.ts';
import { pointOf, Snap } from '../sketchShapes/spots.ts';
import { type Constraint, type SketchCurve, type SketchData, Verdict } from '../state/sketch.ts';
import { dimensionData } from './dimensions.ts';
import { fillAreas } from './outlines/areas.ts';
import { isDimension } from './solving/constraints.ts';
import { spotsOf } from './solving/settle.ts';

type Element = Plain<'ElementData'>;

const geometry = {
  point: GeometryKind.POINT,
  line: GeometryKind.LINE,
  circle: GeometryKind.CIRCLE,
  arc: GeometryKind.ARC,
  ellipse: GeometryKind.ELLIPSE,
  spline: GeometryKind.SPLINE,
  control: GeometryKind.CONTROL_SPLINE,
};

/** From the plane of the sketch into space. */
export const spaceOf = (frame: Frame) => ({
  point: ([x, y]: Vec2): Vec3 => place(frame, [x, y, 0]),
  direction: ([x, y]: Vec2): Vec3 => turn(frame, [x, y, 0]),
});

function parametersOf(shape: Shape, frame: Frame): Plain<'AttributeData'>['Curve'] {
  const { point, direction } = spaceOf(frame);
  const round = roundOf(shape);
  if (round) {
    const CP = point(round.center);
    const [SA, EA] = [round.from, round.from + round.sweep];
    if (shape.kind !== 'ellipse') return { kind: 'AttributeArcData', SA, EA, R: size(round.x), CP };
    const quarters = [0, 1, 2, 3].map(i => pointOf({ shape, snap: Snap.QUARTER + i }));
    return {
      kind: 'AttributeEllipseData',
      SA,
      EA,
      CP,
      MajorRad: size(round.x),
      MinorRad: size(round.y),
      MajorVec: direction(unit(round.x)),
      MinorVec: direction(unit(round.y)),
      SplitPnts: quarters.flatMap(point),
    };
  }
  if (shape.kind !== 'spline' && shape.kind !== 'control') return undefined;
  const { points } = shape;
  // The tips of the tangents are a spline's first and last point, and a control spline's second and last but one.
  const [startTip, endTip] =
    shape.kind === 'spline' ? [points[0], points.at(-1)] : [points[1], points.at(-2)];
  const [out, into] = [minus(startTip ?? [0, 0], at(shape, 0)), minus(at(shape, 1), endTip ?? [0, 0])];
  const HD = { SL: size(out), EL: size(into), ST: direction(unit(out)), ET: direction(unit(into)) };
  if (shape.kind === 'control') return { kind: 'AttributeNurbsData', HD, CPS: points.flatMap(point) };
  const through = points.slice(1, -1);
  // A closed one ends where it begins.
  const IntpPnts = [...through, ...(shape.closed ? through.slice(0, 1) : [])].flatMap(point);
  return { kind: 'AttributeNurbsData', HD, IntpPnts, IsClosed: shape.closed === true };
}

export function curveElement(
  curve: SketchCurve,
  frame: Frame,
  bound: readonly Constraint[] = [],
  FID = 0,
): Element {
  const { point, direction } = spaceOf(frame);
  const { id: ID = 0, states = [Verdict.FREE], reference = false } = curve;
  const ids = (dimensions: boolean) =>
    bound.filter(one => isDimension(one) === dimensions).map(({ id }) => id);
  const Message = {
    Index: ID,
    Reference: reference,
    Status: states[0],
    SnapStatus: states.slice(1),
    Constraints: { Dimensions: ids(true), Logics: ids(false) },
  };
  const common = { ID, FID, Visible: true, G: geometry[curve.kind] };
  if (curve.kind === 'point') {
    const Point = point(curve.points[0]);
    return { ...common, T: EntityKind.POINT, A: { Message, Point }, D: [{ T: 'p', V: Point }] };
  }
  const points = polyline(curve);
  const Geom = {
    L: lengthOf(curve),
    SP: point(at(curve, 0)),
    EP: point(at(curve, 1)),
    MP: point(at(curve, 0.5)),
    SV: direction(unit(slopeAt(curve, 0))),
    EV: direction(unit(slopeAt(curve, 1))),
  };
  return {
    ...common,
    T: EntityKind.CURVE,
    ...(curve.kind === 'ellipse' && !isClosed(curve) && { G: GeometryKind.ELLIPSE_ARC }),
    A: { Message, Geom, Curve: parametersOf(curve, frame) },
    D: [{ T: 'c', V: points.flatMap(point), I: points.slice(1).flatMap((_, i) => [i, i + 1]) }],
  };
}

/** The icon stands beside the point or curve that comes first. */
function constraintElement(constraint: Constraint, sketch: SketchData, FID: number): Element {
  const { point, direction } = spaceOf(sketch.frame);
  const spots = spotsOf(sketch.curves, constraint);
  const anchor: Vec2 = spots[0] ? pointOf(spots[0]) : [0, 0];
  const aside: Vec2 = spots[0] ? left(unit(slopeAt(spots[0].shape, 0.5))) : [0, 0];
  const bound = constraint.on
    .map((place, i) => ({ ...place, at: spots[i] ? pointOf(spots[i]) : anchor }))
    .filter(({ id }, i, all) => all.findIndex(one => one.id === id) === i);
  return {
    ID: constraint.id,
    T: EntityKind.CONSTRAINT,
    FID,
    Visible: true,
    ConstraintData: {
      Type: constraint.type,
      Status: constraint.status ?? Verdict.FREE,
      Position: point(anchor),
      OffsetVector: direction(size(aside) > 0 ? aside : unit([1, 1])),
      Geometries: bound.map(({ id, snap, at }) => ({
        GeomId: id,
        SnapType: snap,
        PickPnt: point(at),
      })),
    },
  };
}

function regionElement({ frame, curves }: SketchData, ID: number, FID: number): Element[] {
  const { points, triangles } = fillAreas(curves);
  if (triangles.length === 0) return [];
  const mesh = { V: points.flatMap(spaceOf(frame).point), N: points.flatMap(() => frame.z), I: triangles };
  return [
    { ID, T: EntityKind.REGION, FID, Visible: true, G: GeometryKind.PLANE, D: [{ T: 't', ...orient(mesh) }] },
  ];
}

/** Constraints and dimensions are shown while the sketch is open. */
export function sketchElements(sketch: SketchData, region: number, FID: number, open: boolean): Element[] {
  const constraints = open ? sketch.constraints.filter(({ hidden }) => !hidden) : [];
  const bound = new Map<number, Constraint[]>(sketch.curves.map(({ id }) => [id, []]));
  for (const one of constraints)
    for (const id of new Set(one.on.map(({ id }) => id))) bound.get(id)?.push(one);
  return [
    ...sketch.curves.map(curve => curveElement(curve, sketch.frame, bound.get(curve.id), FID)),
    ...constraints.filter(one => !isDimension(one)).map(one => constraintElement(one, sketch, FID)),
    ...constraints.filter(isDimension).map(one => ({
      ID: one.id,
      T: EntityKind.SKETCH_DIMENSION,
      FID,
      Visible: true,
      DimensionData: dimensionData(one, sketch),
    })),
    ...regionElement(sketch, region, FID),
  ];
}
