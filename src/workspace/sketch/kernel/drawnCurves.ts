// The curves that the kernel will make of a drawing command, in the order in which it makes them. Tools show them under the
// finger, and they stay in the sketch until the answer is there.
import { CatmullRomCurve3, Vector3 } from 'three';
import { GeomType } from '../../scene/enums.ts';
import { toXoy } from '../../scene/sketchPlane/frame.ts';
import { isClockwise, roundThrough } from '../../scene/sketchPlane/rounds.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import * as shapes from '../preview/shapes.ts';
import type { SketchCommands } from './SketchCommands.ts';
import type { SnapPointBuilder } from './SnapPointBuilder.ts';

type Points = readonly Vector3[];

/** In the sketch's own coordinates. */
export interface DrawnCurve {
  type: GeomType;
  /** As it is drawn, from its start to its end. */
  line: Points;
  center?: Vector3;
  radius?: number;
  /** The points of a spline. */
  defining?: Points;
  isReference?: boolean;
}

const { POINT, LINE, CIRCLE, ARC, ELLIPSE, INTERPOLATIONNURBSCURVE, CONTROLNURBSCURVE } = GeomType;

const reference = (curve: DrawnCurve): DrawnCurve => ({ ...curve, isReference: true });
const point = (at: Vector3): DrawnCurve => ({ type: POINT, line: [at] });
const line = (...ends: Points): DrawnCurve => ({ type: LINE, line: ends });
const lineOf = ({ lines: [line = []] = [] }: shapes.Shape) => line;

const circle = (center: Vector3, rim: Vector3): DrawnCurve => ({
  type: CIRCLE,
  line: lineOf(shapes.circle(center, rim)),
  center,
  radius: center.distanceTo(rim),
});
/** Counter-clockwise. */
const arc = (center: Vector3, start: Vector3, end: Vector3): DrawnCurve => ({
  type: ARC,
  line: lineOf(shapes.arc(center, start, end)),
  center,
  radius: center.distanceTo(start),
});

const mirrored = (center: Vector3, at: Vector3) => center.clone().multiplyScalar(2).sub(at);
const towards = (from: Vector3, to: Vector3, way: number) =>
  from.clone().addScaledVector(to.clone().sub(from).normalize(), way);
const turned = (center: Vector3, at: Vector3, angle: number) =>
  at
    .clone()
    .sub(center)
    .applyAxisAngle(new Vector3(0, 0, 1), angle)
    .add(center);

const loop = (corners: Points) =>
  corners.map((corner, i) => line(corner, corners[(i + 1) % corners.length] ?? corner));

const rectangle = (a: Vector3, b: Vector3) => loop([a, new Vector3(b.x, a.y), b, new Vector3(a.x, b.y)]);

function centeredRectangle(center: Vector3, corner: Vector3): DrawnCurve[] {
  const opposite = mirrored(center, corner);
  const across = [new Vector3(corner.x, opposite.y), new Vector3(opposite.x, corner.y)];
  return [
    ...rectangle(opposite, corner),
    reference(line(opposite, corner)),
    reference(line(...across)),
    point(center),
  ];
}

function polygon(center: Vector3, start: Vector3, count: number, isAround: boolean): DrawnCurve[] {
  const half = isAround ? Math.PI / count : 0;
  const first = towards(center, turned(center, start, -half), center.distanceTo(start) / Math.cos(half));
  const corners = Array.from({ length: count }, (_, i) => turned(center, first, (2 * Math.PI * i) / count));
  return [reference(circle(center, start)), ...loop(corners)];
}

function straightSlot(from: Vector3, to: Vector3, width: Vector3): DrawnCurve[] {
  const way = to.clone().sub(from).normalize();
  const aside = new Vector3(-way.y, way.x);
  aside.multiplyScalar(Math.abs(width.clone().sub(from).dot(aside)));
  const [low, high] = [(at: Vector3) => at.clone().sub(aside), (at: Vector3) => at.clone().add(aside)];
  return [
    line(low(from), low(to)),
    line(high(from), high(to)),
    reference(line(from, to)),
    arc(from, high(from), low(from)),
    arc(to, low(to), high(to)),
  ];
}

function bentSlot(center: Vector3, [from, to]: Ends, width: Vector3): DrawnCurve[] {
  const radius = center.distanceTo(from);
  const half = Math.abs(center.distanceTo(width) - radius);
  const [outer, inner] = [
    (end: Vector3) => towards(center, end, radius + half),
    (end: Vector3) => towards(center, end, radius - half),
  ];
  return [
    arc(center, outer(from), outer(to)),
    arc(center, inner(from), inner(to)),
    reference(arc(center, from, to)),
    arc(from, inner(from), outer(from)),
    arc(to, outer(to), inner(to)),
  ];
}

type Ends = readonly [start: Vector3, end: Vector3];

/** An arc's ends as the kernel has them, which makes all arcs counter-clockwise. */
const endsOf = (start: Vector3, end: Vector3, via: Vector3): Ends =>
  isClockwise(start, end, via) ? [end, start] : [start, end];

/** Near enough to what the kernel will draw between control points. */
const bezier = (points: Points) =>
  Array.from({ length: 41 }, (_, i) => {
    let row = [...points];
    while (row.length > 1) row = row.slice(1).map((to, k) => (row[k] ?? to).clone().lerp(to, i / 40));
    return row[0] ?? new Vector3();
  });

type Builders = typeof SketchCommands;
type Held<Name extends keyof Builders> = Builders[Name] extends (
  ...given: never
) => KernelCommand<infer Parameters>
  ? Parameters
  : never;
/** What each drawing command holds, by the kernel's name for it. */
type Drawing = {
  [Name in
    | 'createLine'
    | 'createRectangle'
    | 'createRectangleForCenter'
    | 'createCircle'
    | 'createCircleForThreePnts'
    | 'createArc'
    | 'createArcForThreePnts'
    | 'createEllipse'
    | 'createRegularPolygon'
    | 'createSlot'
    | 'createAbsRelPoint'
    | 'createIntpCurve']: Held<Name>;
} & { createCtrlCurve: Held<'ctrlCurve'> };

/** A point in the model, or the name that an earlier command of the list has given to one. */
type Place = string | Pick<Vector3, 'x' | 'y' | 'z'>;
type At = (place: Place) => Vector3;

const makers: { [Name in keyof Drawing]: (at: At, held: Drawing[Name]) => readonly DrawnCurve[] } = {
  createLine: (at, { StartPnt, EndPnt }) => [line(at(StartPnt), at(EndPnt))],
  createRectangle: (at, { StartPnt, EndPnt }) => rectangle(at(StartPnt), at(EndPnt)),
  createRectangleForCenter: (at, { CentertPnt, EndPnt }) => centeredRectangle(at(CentertPnt), at(EndPnt)),
  createCircle: (at, { CenterPnt, CirclePnt }) => [circle(at(CenterPnt), at(CirclePnt))],
  createCircleForThreePnts(at, { CirclePnt1, CirclePnt2, CirclePnt3 }) {
    const found = roundThrough(at(CirclePnt1), at(CirclePnt2), at(CirclePnt3));
    return found ? [circle(found.center, at(CirclePnt1))] : [];
  },
  createArc: (at, { CenterPnt, StartPnt, EndPnt }) => [arc(at(CenterPnt), at(StartPnt), at(EndPnt))],
  createArcForThreePnts(at, { StartPnt, EndPnt, MidPnt }) {
    const [start, end, via] = [at(StartPnt), at(EndPnt), at(MidPnt)];
    const found = roundThrough(start, end, via);
    return found ? [arc(found.center, ...endsOf(start, end, via))] : [];
  },
  createEllipse: (at, { CenterPnt, MajorPnt, MinorRadius }) => [
    {
      type: ELLIPSE,
      line: lineOf(shapes.ellipse(at(CenterPnt), at(MajorPnt), MinorRadius)),
      center: at(CenterPnt),
    },
  ],
  createRegularPolygon: (at, { CenterPnt, StartPnt, EdgeNum, Mode }) =>
    polygon(at(CenterPnt), at(StartPnt), EdgeNum, Mode === 1),
  createSlot(at, { PickPoint0, PickPoint1, PickPoint2, PickPoint3, SlotType }) {
    const [a, b, c, d] = [at(PickPoint0), at(PickPoint1), at(PickPoint2), at(PickPoint3)];
    if (SlotType < 3) return straightSlot(SlotType === 2 ? mirrored(a, b) : a, b, c);
    if (SlotType === 3) return bentSlot(a, [b, c], d);
    const found = roundThrough(a, b, c);
    return found ? bentSlot(found.center, endsOf(a, b, c), d) : [];
  },
  createAbsRelPoint: (at, { PickPnt }) => [point(at(PickPnt))],
  createIntpCurve(at, { PickPnts, IsClosed }) {
    const defining = PickPnts.map(at);
    const line = new CatmullRomCurve3(defining, IsClosed === 1).getPoints(20 * defining.length);
    return [{ type: INTERPOLATIONNURBSCURVE, line, defining }];
  },
  createCtrlCurve(at, { PickPnts }) {
    const defining = PickPnts.map(at);
    return [{ type: CONTROLNURBSCURVE, line: bezier(defining), defining }];
  },
};

const isPoint = (command: KernelCommand): command is ReturnType<typeof SnapPointBuilder.pointCoords> =>
  command.Type === 'pointCoords';

export function curvesOf(commands: readonly KernelCommand[]): readonly DrawnCurve[] {
  const named = new Map(commands.filter(isPoint).map(({ parameters }) => [parameters.varRef, parameters]));
  const at: At = place => {
    const point = typeof place === 'string' ? named.get(place) : place;
    if (!point) throw new Error(`no point is called ${place}`);
    return toXoy(new Vector3(point.x, point.y, point.z));
  };
  return commands.flatMap(
    ({ Type, parameters }) => makers[Type as keyof Drawing]?.(at, parameters as never) ?? [],
  );
}

/** As a tool shows them while the finger still moves. */
export const shapesOf = (commands: readonly KernelCommand[]): readonly shapes.Shape[] =>
  curvesOf(commands).map(({ type, line, center, isReference }) => {
    if (type === POINT) return { points: line };
    const ends = type === CIRCLE || type === ELLIPSE ? [] : [...line.slice(0, 1), ...line.slice(-1)];
    return { [isReference ? 'dashes' : 'lines']: [line], points: center ? [...ends, center] : ends };
  });
