// Corners between two curves, rounded by an arc or cut off by a line.
import { type Command, type Parameters, Refusal, type Run } from '../command.ts';
import type { Bond } from './bonds.ts';
import { Kind, Snap, spans } from './constraints.ts';
import { crossings, endless, part } from './crossings.ts';
import { drivenBy } from './dimensionCommands.ts';
import { dimensionData } from './dimensions.ts';
import { spaceOf } from './elements.ts';
import { between, cross, distance, dot, minus, times, unit, type Vec2 } from './flat.ts';
import { beside } from './offsets.ts';
import { curveIn, draw, openSketch, put, reader } from './openSketch.ts';
import { handlePreview } from './previews.ts';
import { settled } from './settle.ts';
import { arc, at, isClosed, lengthOf, line, nearest, point, type Shape, slopeAt } from './shapes.ts';
import type { Constraint, Driven, Place, SketchCurve } from './sketch.ts';

/** One of the curves: where the corner lies on it, and to which side of that it goes on. */
type Arm = { readonly curve: SketchCurve; readonly corner: number; readonly side: 1 | -1 };
type Corner = { readonly at: Vec2; readonly arms: readonly [Arm, Arm] };

/** Whether anything is left of an arm that is cut there. */
const leaves = ({ curve, side }: Arm, place: number) =>
  isClosed(curve) || (side > 0 ? place < 1 - 1e-6 : place > 1e-6);

/** The corner nearest to where both curves were picked. The picks tell which way they go on from there. */
function cornerOf(run: Run, { CurveId1, PickPnt1, CurveId2, PickPnt2 }: Parameters): Corner {
  const { sketch } = openSketch(run);
  const picks = [PickPnt1, PickPnt2].map(reader(run)) as [Vec2, Vec2];
  const [a, b] = [curveIn(sketch, CurveId1), curveIn(sketch, CurveId2)];
  const far = (to: Vec2) => distance(to, picks[0]) + distance(to, picks[1]);
  const found = crossings(a, b, endless(a), endless(b)).sort((one, other) => far(one.at) - far(other.at))[0];
  if (!found) throw new Refusal('所选曲线不相交');
  const arm = (curve: SketchCurve, corner: number, pick: Vec2): Arm => ({
    curve,
    corner,
    side: nearest(curve, pick) > corner ? 1 : -1,
  });
  return { at: found.at, arms: [arm(a, found.here, picks[0]), arm(b, found.there, picks[1])] };
}

type Rounding = { readonly center: Vec2; readonly places: readonly [number, number] };

/** The arc that touches both arms, unless one of them is too short for it. */
function roundingOf({ at: corner, arms }: Corner, radius: number): Rounding | undefined {
  const [first, second] = arms.map(({ curve }) =>
    [radius, -radius].flatMap(aside => beside(curve, aside) ?? []),
  );
  const centers = (first ?? []).flatMap(a =>
    (second ?? []).flatMap(b => crossings(a, b, endless(a), endless(b)).map(({ at }) => at)),
  );
  return centers
    .sort((a, b) => distance(a, corner) - distance(b, corner))
    .map(center => ({ center, places: arms.map(({ curve }) => nearest(curve, center)) as [number, number] }))
    .find(({ places }) =>
      arms.every((arm, i) => {
        const place = places[i] ?? arm.corner;
        return (place - arm.corner) * arm.side > 0 && leaves(arm, place);
      }),
    );
}

function largestRadius(corner: Corner): number {
  let [fits, tooLarge] = [0, lengthOf(corner.arms[0].curve) + lengthOf(corner.arms[1].curve)];
  for (let round = 0; round < 24; round += 1) {
    const radius = (fits + tooLarge) / 2;
    if (roundingOf(corner, radius)) fits = radius;
    else tooLarge = radius;
  }
  return fits;
}

/** The arc between the arms, and which of its ends lies on the first. */
function arcOf(
  { arms }: Corner,
  { center, places }: Rounding,
): { shape: Shape; ends: readonly [number, number] } {
  const [a, b] = arms.map(({ curve }, i) => at(curve, places[i] ?? 0)) as [Vec2, Vec2];
  return cross(minus(a, center), minus(b, center)) > 0
    ? { shape: arc(center, a, b), ends: [Snap.START, Snap.END] }
    : { shape: arc(center, b, a), ends: [Snap.END, Snap.START] };
}

const cutEnd = ({ curve, side }: Arm) => (isClosed(curve) ? Snap.ALL : side > 0 ? Snap.START : Snap.END);

/**
 * Shortens the arms up to two places. What held on to the ends that go holds on to a point at the old corner instead,
 * so that dimensions keep their values. Answers with the point's id, if there is one.
 */
function cut(run: Run, { at: corner, arms }: Corner, places: readonly number[], needsPoint = false): number {
  const { sketch } = openSketch(run);
  const shortened = arms.map(({ curve, side }, i) => {
    const place = places[i] ?? 0;
    return isClosed(curve) ? curve : { ...curve, ...part(curve, side > 0 ? place : 0, side > 0 ? 1 : place) };
  });
  const armOf = (id: number) => arms.find(({ curve }) => curve.id === id);
  const isCut = ({ id, snap }: Place) => {
    const arm = armOf(id);
    return arm !== undefined && !isClosed(arm.curve) && snap === cutEnd(arm);
  };
  const isLength = ({ type, on }: Constraint) => type === Kind.LENGTH && on.some(({ id }) => armOf(id));
  const isTouched = (one: Constraint) => one.on.some(isCut) || isLength(one);
  const isLost = (one: Constraint) =>
    one.on.every(isCut) || (!isLength(one) && arms.some(({ curve }) => spans(one, curve.id)));

  const kept = sketch.constraints.filter(one => !isLost(one));
  put(run, {
    ...sketch,
    curves: sketch.curves.map(curve => shortened.find(({ id }) => id === curve.id) ?? curve),
    constraints: kept.filter(one => !isTouched(one)),
  });
  const touched = kept.filter(isTouched);
  if (touched.length === 0 && !needsPoint) return 0;

  const onArms = arms.map(({ curve }) => ({
    type: Kind.POINT_ON_CURVE,
    picks: [
      { id: -1, snap: Snap.POINT },
      { id: curve.id, snap: Snap.ALL },
    ],
  }));
  const id = draw(run, { shapes: [point(corner)], bonds: onArms })[0] ?? 0;
  const place = { id, snap: Snap.POINT };
  const carriedOver = touched.map((one): Constraint => {
    if (!isLength(one)) return { ...one, on: one.on.map(old => (isCut(old) ? place : old)) };
    const on = one.on.flatMap(old => {
      const arm = armOf(old.id);
      return arm ? [{ ...old, snap: Snap.START + Snap.END - cutEnd(arm) }, place] : [];
    });
    return { ...one, type: Kind.DISTANCE, on };
  });
  put(run, settled(openSketch(run).sketch, carriedOver));
  return id;
}

/** The new curve begins and ends where the arms do now. */
const atArms = ({ arms }: Corner, ends: readonly number[], types: readonly number[]): Bond[] =>
  arms.flatMap((arm, i) =>
    types.map(type => ({
      type,
      picks: [
        { id: arm.curve.id, snap: cutEnd(arm) },
        { id: -1, snap: ends[i] ?? 0 },
      ],
    })),
  );

type Chamfer = {
  readonly ends: readonly [Vec2, Vec2];
  readonly places: readonly number[];
  /** A distance on the first arm, then one on the second, or the angle to the first. */
  readonly sizes: readonly [Driven, Driven];
};

function chamferOf(run: Run, { arms }: Corner, parameters: Parameters): Chamfer {
  if (arms.some(({ curve }) => curve.kind !== 'line')) throw new Refusal('请选择直线');
  const byAngle = parameters.ChamferType === 1;
  const sizes = [parameters.Distance1, byAngle ? parameters.Angle : parameters.Distance2].map(size =>
    drivenBy(run, size),
  ) as [Driven, Driven];
  const [a, b] = arms.map(({ curve, side }) => times(slopeAt(curve, 0), side)) as [Vec2, Vec2];
  const opening = Math.abs(Math.atan2(cross(a, b), dot(a, b)));
  const slant = (sizes[1].value * Math.PI) / 180;
  const second = byAngle ? (sizes[0].value * Math.sin(slant)) / Math.sin(opening + slant) : sizes[1].value;
  const places = arms.map(
    ({ curve, corner, side }, i) => corner + (side * (i === 0 ? sizes[0].value : second)) / lengthOf(curve),
  );
  const ends = arms.map(({ curve }, i) => at(curve, places[i] ?? 0)) as [Vec2, Vec2];
  if (!(second > 0) || !arms.every((arm, i) => leaves(arm, places[i] ?? 0))) throw new Refusal('倒角过大');
  return { ends, places, sizes };
}

const fixedPoint = (at: Vec2): Place => ({ id: 0, snap: Snap.POINT, outside: point(at) });

/** The dimensions of a chamfer that isn't made yet. */
function chamferSizes(corner: Corner, { ends, sizes }: Chamfer, byAngle: boolean): Constraint[] {
  const aside = times(minus(corner.at, between(...ends)), 0.5);
  const distanceTo = (end: Vec2, value: number) => ({
    id: 0,
    type: Kind.DISTANCE,
    on: [corner.at, end].map(fixedPoint),
    value,
    text: aside,
  });
  const lines = [line(ends[0], corner.at), line(...ends)];
  const angle = {
    id: 0,
    type: Kind.ANGLE,
    on: lines.map(outside => ({ id: 0, snap: Snap.END, outside })),
    value: sizes[1].value,
    text: times(minus(between(corner.at, ends[1]), ends[0]), 0.5),
  };
  return [distanceTo(ends[0], sizes[0].value), byAngle ? angle : distanceTo(ends[1], sizes[1].value)];
}

export const cornerCommands: Record<string, Command> = {
  createFilletCurve: (run, parameters) => {
    const corner = cornerOf(run, parameters);
    const driven = drivenBy(run, parameters.Radius);
    const rounding = roundingOf(corner, driven.value);
    if (!rounding) throw new Refusal('圆角半径过大');
    const { shape, ends } = arcOf(corner, rounding);
    cut(run, corner, rounding.places);
    const radius: Bond = { type: Kind.RADIUS, picks: [{ id: -1, snap: Snap.ALL }], ...driven };
    draw(run, {
      shapes: [shape],
      bonds: [...atArms(corner, ends, [Kind.COINCIDENCE, Kind.TANGENT]), radius],
    });
  },
  /** A radius that is too large comes back as the largest: the user begins with one that he hasn't chosen. */
  previewFilletCurve: handlePreview((run, parameters) => {
    const corner = cornerOf(run, parameters);
    const MaxRadius = largestRadius(corner);
    const Length = Math.min(drivenBy(run, parameters.Radius).value, MaxRadius);
    const rounding = roundingOf(corner, Length);
    if (!rounding) throw new Refusal('无法创建圆角');
    const { shape } = arcOf(corner, rounding);
    const { point, direction } = spaceOf(openSketch(run).sketch.frame);
    const Origin = point(at(shape, 0.5));
    const Direction = direction(unit(minus(at(shape, 0.5), rounding.center)));
    const DefineData = { kind: 'RadiusHandleData' as const, Origin, Direction, Length };
    return {
      shapes: [shape],
      HandleData: [{ RefParam: 'radius', DefineData }],
      ParamData: { MinRadius: 0, MaxRadius },
    };
  }),
  createChamferCurve: (run, parameters) => {
    const corner = cornerOf(run, parameters);
    const { ends, places, sizes } = chamferOf(run, corner, parameters);
    const old = { id: cut(run, corner, places, true), snap: Snap.POINT };
    const [start, end] = [
      { id: -1, snap: Snap.START },
      { id: -1, snap: Snap.END },
    ];
    const [a] = corner.arms;
    const second =
      parameters.ChamferType === 1
        ? { type: Kind.ANGLE, picks: [{ id: a.curve.id, snap: cutEnd(a) }, end] }
        : { type: Kind.DISTANCE, picks: [old, end] };
    draw(run, {
      shapes: [line(...ends)],
      bonds: [
        ...atArms(corner, [Snap.START, Snap.END], [Kind.COINCIDENCE]),
        { type: Kind.DISTANCE, picks: [old, start], ...sizes[0] },
        { ...second, ...sizes[1] },
      ],
    });
  },
  previewChamferCurve: handlePreview((run, parameters) => {
    const corner = cornerOf(run, parameters);
    const byAngle = parameters.ChamferType === 1;
    const chamfer = chamferOf(run, corner, parameters);
    const names = ['distance1', byAngle ? 'angle' : 'distance2'];
    return {
      shapes: [line(...chamfer.ends)],
      HandleData: chamferSizes(corner, chamfer, byAngle).map((size, i) => ({
        RefParam: names[i],
        DimensionData: dimensionData(size, openSketch(run).sketch),
      })),
    };
  }),
};
