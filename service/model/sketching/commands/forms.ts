// The form in which the real kernel takes the commands of a sketch: the names of what they carry, its order, and which
// element of a constraint comes first. Here the curves would hold together either way, so that without this check nobody
// would notice a client that gets it wrong.
import { type Parameters, Refusal } from '../../command.ts';
import { Kind } from '../constraints.ts';
import type { Bond, Picked } from '../joints.ts';
import { Snap } from '../spots.ts';
import { bondOfRecord, bondOfRow, isMeant, picksOf } from './bonds.ts';

const { ALL, POINT, START, END, MIDDLE, CENTER, ON_CURVE, START_TANGENT, END_TANGENT, KNOT, ORIGIN } = Snap;

// ------------------------------------------- constraints

type Side = (pick: Picked) => boolean;

/** Of what was there before. */
const old =
  (...snaps: readonly number[]): Side =>
  ({ id, snap }) =>
    id >= 0 && snaps.includes(snap);

/** Of what the command creates. */
const own =
  (snap: number, id = -1): Side =>
  pick =>
    pick.id === id && pick.snap === snap;

/** Where the place of a side means nothing, it is left at zero. */
const unplaced =
  (side: Side): Side =>
  pick =>
    side(pick) && [pick.at?.x, pick.at?.y, pick.at?.z].every(value => !value);

const anyPoint = old(POINT, START, END, MIDDLE, CENTER, START_TANGENT, END_TANGENT, KNOT, ORIGIN);
/** Only the inner points of a spline are told apart by their place. */
const point: Side = pick => (pick.snap === KNOT ? anyPoint : unplaced(anyPoint))(pick);
const curve = old(ON_CURVE);
const whole = unplaced(old(ALL));
const shape = unplaced(own(ALL));

type Row = readonly [type: number, ...sides: readonly Side[]];

/** Points of the new shape lie on points or on curves. */
const tied = (...ends: readonly Side[]): Row[] =>
  ends.flatMap((end): Row[] => [
    [Kind.COINCIDENCE, point, unplaced(end)],
    [Kind.POINT_ON_CURVE, end, curve],
  ]);

const directed: readonly Row[] = [
  [Kind.HORIZONTAL, shape],
  [Kind.VERTICAL, shape],
  [Kind.PARALLEL, whole, shape],
  [Kind.PERPENDICULAR, whole, shape],
  [Kind.TANGENT, whole, shape],
];

const circle: readonly Row[] = [
  [Kind.COINCIDENCE, point, unplaced(own(CENTER))],
  [Kind.POINT_ON_CURVE, unplaced(own(CENTER)), curve],
  [Kind.POINT_ON_CURVE, point, shape],
  [Kind.TANGENT, shape, whole],
];

const arc: readonly Row[] = [
  ...tied(own(START), own(END), own(CENTER)),
  [Kind.POINT_ON_CURVE, unplaced(own(ON_CURVE)), anyPoint],
  [Kind.TANGENT, unplaced(curve), unplaced(own(ON_CURVE))],
  // It goes on from the end of a curve.
  [Kind.TANGENT, unplaced(own(ON_CURVE)), unplaced(curve)],
  [Kind.TANGENT, shape, whole],
];

const slot: readonly Row[] = [
  ...tied(own(START), own(MIDDLE), own(END), own(CENTER)),
  ...directed,
  [Kind.POINT_ON_CURVE, own(ON_CURVE), anyPoint],
];

/** What the user binds by picking it. */
const picked: readonly Row[] = [
  ...[Kind.COINCIDENCE, Kind.SAME_X, Kind.SAME_Y].map((type): Row => [type, anyPoint, anyPoint]),
  ...[Kind.PARALLEL, Kind.PERPENDICULAR, Kind.COLLINEAR, Kind.EQUAL_LENGTH, Kind.EQUAL_RADIUS].map(
    (type): Row => [type, whole, whole],
  ),
  [Kind.POINT_ON_CURVE, anyPoint, old(ALL)],
  [Kind.POINT_ON_CURVE, old(ALL), anyPoint],
  [Kind.HORIZONTAL, old(ALL)],
  [Kind.VERTICAL, old(ALL)],
  [Kind.TANGENT, old(ALL), old(ALL)],
  [Kind.GROUND, old(ALL)],
  [Kind.GROUND, anyPoint],
  [Kind.SYMMETRY, whole, whole, whole],
  [Kind.SYMMETRY, whole, anyPoint, anyPoint],
  [Kind.PENETRATION, curve, anyPoint],
];

/** A dragged point holds to where it was put, and things are fixed. */
const afterwards: readonly Row[] = [
  [Kind.COINCIDENCE, point, unplaced(anyPoint)],
  [Kind.POINT_ON_CURVE, unplaced(anyPoint), old(ALL)],
  [Kind.GROUND, unplaced(anyPoint)],
  [Kind.GROUND, whole],
];

const fits =
  (rows: readonly Row[]) =>
  ({ type, picks }: Bond): boolean => {
    const meant = picks.filter(isMeant);
    return rows.some(
      ([kind, ...sides]) =>
        kind === type &&
        sides.length === meant.length &&
        sides.every((side, i) => meant[i] && side(meant[i])),
    );
  };

// ------------------------------------------- what commands carry

type Value = (value: Parameters) => boolean;

const number: Value = Number.isFinite;
const text: Value = value => typeof value === 'string';
const id: Value = value => Number.isInteger(value) || text(value);
const is =
  (...values: readonly unknown[]): Value =>
  value =>
    values.includes(value);
const list =
  (item: Value): Value =>
  value =>
    Array.isArray(value) && value.every(item);
const keysOf = (value: object) => Object.keys(value).join();
/** A place, or the name that an earlier command gave it. */
const place: Value = value =>
  text(value) || (keysOf(value) === 'x,y,z' && Object.values(value).every(number));
const size: Value = value => keysOf(value) === 'variableValue,variableName';
const unused: Value = value => keysOf(value) === '';

const bonds = (...rows: readonly Row[]): Value => list(record => fits(rows)(bondOfRecord(record)));

type Form = Readonly<Record<string, Value>>;

const sized = (...rows: readonly Row[]): Form => ({ Constraints: bonds(...rows), DimensionType: is(0) });
const picksNamed = (...names: readonly string[]): Form =>
  Object.fromEntries(
    names.flatMap(name => [
      [`${name}SnapId`, id],
      [`${name}SnapType`, number],
      [`${name}PickPnt`, place],
    ]),
  );
const corner: Form = { CurveId1: id, PickPnt1: place, CurveId2: id, PickPnt2: place };
const dimension: Form = {
  ...picksNamed('First', 'Second'),
  FixDirection: place,
  DimPosition: place,
  Direction: is(0, 1, 3),
  Type: is(0),
};
const spline: Form = {
  PickPnts: list(text),
  IsClosed: is(0, 1),
  Directions: list(text),
  Magnitude: list(number),
};
const mirror: Form = { EdgeIds: list(id), AxisId: id, MirrorCopy: is(0, 1) };
const fillet: Form = { ...corner, Radius: size };
const offset: Form = {
  OffsetOnPlane: is(1),
  OffsetCurveIds: list(id),
  OffsetType: is(0),
  OffsetDis: size,
  OffsetPnt: place,
  OffsetMoveCopy: number,
  OffsetTrans: list(number),
};
const trim: Form = { TrimCurveId: id, TrimCurvePnt: place, ViewPlanePnt: place, ViewPlaneNormal: place };
const extension: Form = { FirstCurveId: id, FirstPickPnt: place, SecondCurveId: id, SecondPickPnt: place };
const sizeOrUnused: Value = value => size(value) || unused(value);
const chamfer: Form = {
  ChamferType: is(0, 1),
  ...corner,
  Distance1: size,
  Distance2: sizeOrUnused,
  Angle: sizeOrUnused,
};

const forms: Readonly<Record<string, Form>> = {
  getSketchData: { Type: is(0, 2) },
  pointCoords: { x: number, y: number, z: number, varRef: text },
  direcitonTwoPnts: { pnt1Ref: text, pnt2Ref: text, varRef: text },

  createLine: {
    StartPnt: place,
    EndPnt: place,
    ...sized(...tied(own(START), own(END)), ...directed),
  },
  createRectangle: {
    Rect2Pnts: is(1),
    StartPnt: place,
    EndPnt: place,
    Constraints: bonds(...tied(own(START), own(END, -2))),
    DimConstraint: is(0),
  },
  createRectangleForCenter: {
    RectCenterPnt: is(1),
    CentertPnt: place,
    EndPnt: place,
    Constraints: bonds(...tied(own(POINT), own(END, -2))),
    DimConstraint: is(0),
  },
  createCircle: { CenterPnt: place, CirclePnt: place, ...sized(...circle) },
  createCircleForThreePnts: { CirclePnt1: place, CirclePnt2: place, CirclePnt3: place, ...sized(...circle) },
  createArc: { CenterPnt: place, StartPnt: place, EndPnt: place, ...sized(...arc) },
  createArcForThreePnts: { StartPnt: place, EndPnt: place, MidPnt: place, ...sized(...arc) },
  createEllipse: {
    CenterPnt: place,
    MajorPnt: place,
    MinorRadius: number,
    Constraints: bonds(...tied(own(CENTER))),
  },
  createRegularPolygon: {
    CenterPnt: place,
    StartPnt: place,
    EdgeNum: number,
    Mode: is(0, 1),
    Constraints: bonds(
      [Kind.COINCIDENCE, unplaced(own(CENTER)), point],
      [Kind.POINT_ON_CURVE, own(CENTER), curve],
    ),
  },
  createSlot: {
    PickPoint0: place,
    PickPoint1: place,
    PickPoint2: place,
    PickPoint3: place,
    SlotType: is(1, 2, 3, 4),
    Constraints: bonds(...slot),
  },
  createAbsRelPoint: {
    PntType: is(0),
    PickPnt: text,
    XYZValue: list(number),
    Constraints: bonds(
      [Kind.COINCIDENCE, point, unplaced(own(POINT))],
      [Kind.POINT_ON_CURVE, curve, own(POINT)],
    ),
  },

  previewCtrlCurve: { PickPnts: list(text) },
  createCtrlCurve: { PickPnts: list(text) },
  editCtrlCurve: { CurveId: id, PickPnts: list(text) },
  insertCtrlCurve: { CurveId: id, PickPnts: list(text), InsertPnt: text },
  previewIntpCurve: spline,
  createIntpCurve: { ...spline, Constraints: bonds(...tied(own(START), own(END))) },
  editIntpCurve: { CurveId: id, ...spline },
  insertIntpCurve: { CurveId: id, ...spline, InsertPnt: text },

  addConstraint: { Type: number, ...picksNamed('First', 'Second', 'Third') },
  addConstraints: { Constraints: list(row => row.length === 11 && fits(afterwards)(bondOfRow(row))) },
  previewDimension: dimension,
  createDimension: { ...dimension, ChangeDimVal: is(0, 1), DimVal: size },

  dragCurve: { CurveId: id, SnapType: number, PickPnt: place, DragToPnt: place },
  delElements: { ElementIds: list(id) },
  toggleReference: { CurveId: id },
  convertEdge: { PickPnt: place, EdgeIds: list(id) },
  intersect2d: { FaceId: id },
  mirror2d: mirror,
  previewMirror2d: mirror,
  createFilletCurve: fillet,
  previewFilletCurve: fillet,
  createChamferCurve: chamfer,
  previewChamferCurve: chamfer,
  createOffsetCurve: offset,
  previewOffsetCurve: offset,
  createAutoTrimCurve: trim,
  previewAutoTrimCurve: trim,
  createExtendCurve: extension,
  previewExtendCurve: extension,
  createTransformEntity2d: {
    EntityIds: list(id),
    TrsfType: is(1),
    CopyFlag: is(1),
    CopyNum: is(0),
    StartPnt: text,
    EndPnt: text,
    Angle: is(0),
    Distance: is(0),
    Axis: is(''),
    StartMatrix: list(number),
    EndMatrix: list(number),
    AssociateCopyFlag: is(1),
    KeepAtrFlag: is(1),
    AssociateTrsfFlag: is(1),
  },
};

/** Refuses a command that the real kernel wouldn't understand. What is left out is for the command itself to miss. */
export function checkForm(name: string, { Hid: _, ...given }: Parameters): void {
  const form = forms[name];
  if (!form) return;
  const known = Object.keys(form).filter(key => key in given);
  const wrong =
    Object.keys(given).find((key, i) => key !== known[i]) ?? known.find(key => !form[key]?.(given[key]));
  if (wrong) throw new Refusal(`命令格式有误：${name}.${wrong}`);
  if (name === 'addConstraint' && !fits(picked)({ type: given.Type, picks: picksOf(given) }))
    throw new Refusal(`命令格式有误：${name} ${given.Type}`);
}
