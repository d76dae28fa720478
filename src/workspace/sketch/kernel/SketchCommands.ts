// What the sketch tools ask of the modelling kernel. Keys are spelt as the kernel reads them.
import type { Vector3 } from 'three';
import type { ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { buildersOf, KernelCommand, KernelCommands } from '../../session/hub/KernelCommand.ts';

type Id = number | string;
type Constraints = readonly ConstraintRecord[];

/** A point in the world, or the name of one that the same batch defines with `SnapPointBuilder`. */
export type Point = Vector3 | string;

/** A number that the user typed, or the name of a document variable. */
export type TypedValue = { variableValue: number; variableName: string | null };
export const typed = (value: number, variable = ''): TypedValue =>
  variable ? { variableValue: 0, variableName: variable } : { variableValue: value, variableName: null };

/** A part of the sketch and where it was picked. The snap type says which of its points is meant, 0 the whole. */
export interface Reference {
  id: Id;
  snap: PointOnCurveType | 0;
  point: Vector3;
}

export const command = <Given extends Record<string, unknown>>(type: string, parameters?: Given, hid = 0) =>
  new KernelCommand(type, hid, parameters);

const nowhere = { x: 0, y: 0, z: 0 };
const nothing = { id: 0, snap: 0, point: nowhere } as const;

/** Up to three parts of the sketch: `FirstSnapId`, `FirstSnapType`, `FirstPickPnt`, and so on. */
const referring = (places: readonly string[], references: readonly Reference[]) =>
  Object.fromEntries(
    places.flatMap((place, i) => {
      const { id, snap, point } = references[i] ?? nothing;
      return [
        [`${place}SnapId`, id],
        [`${place}SnapType`, snap],
        [`${place}PickPnt`, point],
      ];
    }),
  );

/** What a dimension measures, and where its text stands. */
export interface DimensionPlace {
  of: readonly [Reference, Reference?];
  position: Vector3;
  /** 0 horizontal, 1 vertical, 3 along what it measures. */
  direction?: 0 | 1 | 3;
}

const measuring = ({ of, position, direction = 3 }: DimensionPlace) => ({
  ...referring(
    ['First', 'Second'],
    of.filter(reference => reference !== undefined),
  ),
  FixDirection: nowhere,
  DimPosition: position,
  Direction: direction,
  Type: 0,
});

/** The two curves that a fillet or a chamfer joins. */
type Corner = readonly [Reference, Reference];
const joining = ([first, second]: Corner) => ({
  CurveId1: first.id,
  PickPnt1: first.point,
  CurveId2: second.id,
  PickPnt2: second.point,
});

/** An interpolating spline: its points, and how it leaves its ends. */
interface SplineShape {
  points: readonly string[];
  closed: boolean;
  directions?: readonly string[];
  magnitudes?: readonly number[];
}
const through = ({ points, closed, directions = [], magnitudes = [] }: SplineShape) => ({
  PickPnts: points,
  IsClosed: Number(closed),
  Directions: directions,
  Magnitude: magnitudes,
});

interface OffsetOptions {
  OffsetPnt?: Vector3;
  OffsetMoveCopy?: number;
  OffsetTrans?: unknown;
}

/** A way to move or copy elements, and what is kept of them. These values copy along a line. */
const copying = {
  EntityIds: [] as readonly Id[],
  TrsfType: 1,
  CopyFlag: 1,
  CopyNum: 0,
  StartPnt: '',
  EndPnt: '',
  Angle: 0,
  Distance: 0,
  Axis: '',
  StartMatrix: [] as readonly number[],
  EndMatrix: [] as readonly number[],
  AssociateCopyFlag: 1,
  KeepAtrFlag: 1,
  AssociateTrsfFlag: 1,
};
type Transform = typeof copying;

/** A command and its preview take the same parameters. */
export type Verb = 'preview' | 'create';

/** The forms of values in commands that are not called yet. */
interface RarelySent {
  ConstraintIds: readonly Id[];
  OldPositon: Vector3;
  NewPositon: Vector3;
  /** Topology ids. */
  SketchId: string;
  MoveToId: string;
  IsCopy: 0 | 1;
  PntType: number;
  PickPnt: string;
  XYZValue: readonly TypedValue[];
  GeoId: Id;
  SketchTextId: Id;
  FontName: string;
  FontSize: number;
  TextContent: string;
}

export const SketchCommands = {
  // ------------------------------------------- opening and leaving
  getSketchData: KernelCommands.getSketchData,
  /** On a planar face or a datum plane. */
  setWorkPlane: (faceId: Id) =>
    command('setWorkPlane', { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: faceId }),
  /** On the plane of another sketch. */
  setSketchPlane: (sketchId: Id) =>
    command('setWorkPlane', { PlaneType: 'Sketch', WPOnSketch: 1, WPSketchId: sketchId }),
  newSketch: () => command('newSketch'),
  exitSketch: () => command('exitSketch'),
  initSketch: (featureId: number) => [command('initSketch', undefined, featureId)],
  /** Leaves a sketch that was opened by `initSketch`. */
  editSketch: (featureId: number) => [command('editSketch', undefined, featureId)],

  // ------------------------------------------- drawing
  createLine: (start: Point, end: Point, constraints: Constraints) =>
    command('createLine', { StartPnt: start, EndPnt: end, Constraints: constraints, DimensionType: 0 }),
  createRectangle: (start: Point, end: Point, constraints: Constraints) =>
    command('createRectangle', {
      Rect2Pnts: 1,
      StartPnt: start,
      EndPnt: end,
      Constraints: constraints,
      DimConstraint: 0,
    }),
  createRectangleForCenter: (center: Point, corner: Point, constraints: Constraints) =>
    command('createRectangleForCenter', {
      RectCenterPnt: 1,
      CentertPnt: center,
      EndPnt: corner,
      Constraints: constraints,
      DimConstraint: 0,
    }),
  createCircle: (center: Point, point: Point, constraints: Constraints) =>
    command('createCircle', {
      CenterPnt: center,
      CirclePnt: point,
      Constraints: constraints,
      DimensionType: 0,
    }),
  createCircleForThreePnts: (a: Point, b: Point, c: Point, constraints: Constraints) =>
    command('createCircleForThreePnts', {
      CirclePnt1: a,
      CirclePnt2: b,
      CirclePnt3: c,
      Constraints: constraints,
      DimensionType: 0,
    }),
  /** Counter-clockwise from the start to the end. */
  createArc: (center: Point, start: Point, end: Point, constraints: Constraints) =>
    command('createArc', {
      CenterPnt: center,
      StartPnt: start,
      EndPnt: end,
      Constraints: constraints,
      DimensionType: 0,
    }),
  createArcForThreePnts: (start: Point, end: Point, via: Point, constraints: Constraints) =>
    command('createArcForThreePnts', {
      StartPnt: start,
      EndPnt: end,
      MidPnt: via,
      Constraints: constraints,
      DimensionType: 0,
    }),
  /** The corners lie on the circle through `start`, or the sides touch it there. */
  createRegularPolygon: (
    center: Point,
    start: Point,
    edgeCount: number,
    mode: 'inscribed' | 'circumscribed',
    constraints: Constraints,
  ) =>
    command('createRegularPolygon', {
      CenterPnt: center,
      StartPnt: start,
      EdgeNum: edgeCount,
      Mode: Number(mode === 'circumscribed'),
      Constraints: constraints,
    }),
  createEllipse: (center: Point, major: Point, minorRadius: number, constraints: Constraints) =>
    command('createEllipse', {
      CenterPnt: center,
      MajorPnt: major,
      MinorRadius: minorRadius,
      Constraints: constraints,
    }),
  /** 1 straight, 2 straight about its middle, 3 an arc about its centre, 4 an arc through three points. */
  createSlot: (type: 1 | 2 | 3 | 4, [a, b, c, d]: readonly Point[], constraints: Constraints) =>
    command('createSlot', {
      PickPoint0: a ?? nowhere,
      PickPoint1: b ?? nowhere,
      PickPoint2: c ?? nowhere,
      PickPoint3: d ?? nowhere,
      SlotType: type,
      Constraints: constraints,
    }),
  createAbsRelPoint: (point: Point, constraints: Constraints) =>
    command('createAbsRelPoint', { PntType: 0, PickPnt: point, XYZValue: [], Constraints: constraints }),

  // ------------------------------------------- splines, whose points have names
  ctrlCurve: (verb: Verb, points: readonly string[]) => command(`${verb}CtrlCurve`, { PickPnts: points }),
  editCtrlCurve: (id: Id, points: readonly string[]) =>
    command('editCtrlCurve', { CurveId: id, PickPnts: points }),
  insertCtrlCurve: (id: Id, points: readonly string[], added: string) =>
    command('insertCtrlCurve', { CurveId: id, PickPnts: points, InsertPnt: added }),
  previewIntpCurve: (shape: SplineShape) => command('previewIntpCurve', through(shape)),
  createIntpCurve: (shape: SplineShape, constraints?: Constraints) =>
    command('createIntpCurve', { ...through(shape), Constraints: constraints }),
  editIntpCurve: (id: Id, shape: SplineShape) => command('editIntpCurve', { CurveId: id, ...through(shape) }),
  insertIntpCurve: (id: Id, shape: SplineShape, added: string) =>
    command('insertIntpCurve', { CurveId: id, ...through(shape), InsertPnt: added }),

  // ------------------------------------------- constraints and dimensions
  /** For a symmetry the first is the axis. */
  addConstraint: (type: number, ...references: readonly Reference[]) =>
    command('addConstraint', { Type: type, ...referring(['First', 'Second', 'Third'], references) }),
  /** Here the kernel reads the numbers of each by their order, not by their names. */
  addConstraints: (constraints: Constraints) =>
    command('addConstraints', { Constraints: constraints.map(one => Object.values(one)) }),
  previewDimension: (place: DimensionPlace) => command('previewDimension', measuring(place)),
  /** Without a value it keeps what it measures. */
  createDimension: (place: DimensionPlace, value?: TypedValue) =>
    command('createDimension', {
      ...measuring(place),
      ChangeDimVal: Number(value !== undefined),
      DimVal: value ?? typed(0),
    }),

  // ------------------------------------------- editing
  /** One step. The next one starts where it ended. */
  dragCurve: (id: Id, snap: number, from: Vector3, to: Vector3) =>
    command('dragCurve', { CurveId: id, SnapType: snap, PickPnt: from, DragToPnt: to }),
  dragCurveEnd: () => command('dragCurveEnd'),
  delElements: (ids: readonly Id[]) => command('delElements', { ElementIds: ids }),
  toggleReference: (id: Id) => command('toggleReference', { CurveId: id }),
  convertEdge: (pick: Vector3, edgeIds: readonly Id[]) =>
    command('convertEdge', { PickPnt: pick, EdgeIds: edgeIds }),
  intersect2d: (faceId: Id) => command('intersect2d', { FaceId: faceId }),
  mirror2d: (verb: Verb, ids: readonly Id[], axisId: Id) =>
    command(verb === 'create' ? 'mirror2d' : 'previewMirror2d', {
      EdgeIds: ids,
      AxisId: axisId,
      MirrorCopy: 1,
    }),
  filletCurve: (verb: Verb, corner: Corner, radius: TypedValue) =>
    command(`${verb}FilletCurve`, { ...joining(corner), Radius: radius }),
  /** By two distances, or by a distance and an angle in degrees. */
  chamferCurve: (
    verb: Verb,
    corner: Corner,
    distance: TypedValue,
    second: { distance: TypedValue } | { angle: TypedValue },
  ) =>
    command(`${verb}ChamferCurve`, {
      ChamferType: Number('angle' in second),
      ...joining(corner),
      Distance1: distance,
      Distance2: 'distance' in second ? second.distance : {},
      Angle: 'angle' in second ? second.angle : {},
    }),
  offsetCurve: (verb: Verb, ids: readonly Id[], distance: TypedValue, more?: OffsetOptions) =>
    command(`${verb}OffsetCurve`, {
      OffsetOnPlane: 1,
      OffsetCurveIds: ids,
      OffsetType: 0,
      OffsetDis: distance,
      ...more,
    }),
  autoTrimCurve: (
    verb: Verb,
    id: Id,
    pick: Vector3,
    view?: { ViewPlanePnt: Vector3; ViewPlaneNormal: Vector3 },
  ) => command(`${verb}AutoTrimCurve`, { TrimCurveId: id, TrimCurvePnt: pick, ...view }),
  /** Extends the first curve up to the second. */
  extendCurve: (verb: Verb, [first, second]: Corner) =>
    command(`${verb}ExtendCurve`, {
      FirstCurveId: first.id,
      FirstPickPnt: first.point,
      SecondCurveId: second.id,
      SecondPickPnt: second.point,
    }),
  /** Copies by the way from one named point to another. */
  copyElements: (ids: readonly Id[], from: string, to: string): KernelCommand =>
    SketchCommands.createTransformEntity2d({ EntityIds: ids, StartPnt: from, EndPnt: to }),
  createTransformEntity2d: (transform: Partial<Transform>) =>
    command('createTransformEntity2d', { ...copying, ...transform }),

  // ------------------------------------------- not called yet: for text, and for moving whole sketches
  setWorkPlane3Points: (a: Vector3, b: Vector3, c: Vector3) =>
    command('setWorkPlane', { PlaneType: 'ThreePnts', WP3Points: 1, WPPoint0: a, WPPoint1: b, WPPoint2: c }),
  previewTransformEntity2d: (hid: number, transform: Partial<Transform>) =>
    command('previewTransformEntity2d', { ...copying, ...transform }, hid),
  getUndoDataForTransform: (hid: number) => command('getUndoDataForTransform', undefined, hid),
  ...buildersOf<RarelySent>()({
    modifyConstraintPostion: ['ConstraintIds', 'OldPositon', 'NewPositon'],
    moveCopySketch: ['SketchId', 'MoveToId', 'IsCopy'],
    previewAbsRelPoint: ['PntType', 'PickPnt', 'XYZValue'],
    createSketchText: ['GeoId', 'FontName', 'FontSize', 'TextContent'],
    editSketchText: ['SketchTextId', 'FontName', 'FontSize', 'TextContent'],
  }),
};
