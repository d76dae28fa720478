// The form in which the real kernel takes the commands of a sketch: the names of what they carry and its order.
// Here the curves would hold together either way, so that without this check nobody would notice a client that gets it wrong.
import { type Parameters, Refusal } from '../../commands/command.ts';
import { type bondForms, isWellFormed } from './bondForms.ts';
import { bondOfRecord, bondOfRow, picksOf } from './bonds.ts';

type Bound = keyof typeof bondForms;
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

const bonds = (form: Bound): Value => list(record => isWellFormed(form)(bondOfRecord(record)));

type Form = Readonly<Record<string, Value>>;

const sized = (form: Bound): Form => ({ Constraints: bonds(form), DimensionType: is(0) });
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
    ...sized('line'),
  },
  createRectangle: {
    Rect2Pnts: is(1),
    StartPnt: place,
    EndPnt: place,
    Constraints: bonds('rectangle'),
    DimConstraint: is(0),
  },
  createRectangleForCenter: {
    RectCenterPnt: is(1),
    CentertPnt: place,
    EndPnt: place,
    Constraints: bonds('centeredRectangle'),
    DimConstraint: is(0),
  },
  createCircle: { CenterPnt: place, CirclePnt: place, ...sized('circle') },
  createCircleForThreePnts: { CirclePnt1: place, CirclePnt2: place, CirclePnt3: place, ...sized('circle') },
  createArc: { CenterPnt: place, StartPnt: place, EndPnt: place, ...sized('arc') },
  createArcForThreePnts: { StartPnt: place, EndPnt: place, MidPnt: place, ...sized('arc') },
  createEllipse: {
    CenterPnt: place,
    MajorPnt: place,
    MinorRadius: number,
    Constraints: bonds('ellipse'),
  },
  createRegularPolygon: {
    CenterPnt: place,
    StartPnt: place,
    EdgeNum: number,
    Mode: is(0, 1),
    Constraints: bonds('polygon'),
  },
  createSlot: {
    PickPoint0: place,
    PickPoint1: place,
    PickPoint2: place,
    PickPoint3: place,
    SlotType: is(1, 2, 3, 4),
    Constraints: bonds('slot'),
  },
  createAbsRelPoint: {
    PntType: is(0),
    PickPnt: text,
    XYZValue: list(number),
    Constraints: bonds('point'),
  },

  previewCtrlCurve: { PickPnts: list(text) },
  createCtrlCurve: { PickPnts: list(text) },
  editCtrlCurve: { CurveId: id, PickPnts: list(text) },
  insertCtrlCurve: { CurveId: id, PickPnts: list(text), InsertPnt: text },
  previewIntpCurve: spline,
  createIntpCurve: { ...spline, Constraints: bonds('spline') },
  editIntpCurve: { CurveId: id, ...spline },
  insertIntpCurve: { CurveId: id, ...spline, InsertPnt: text },

  addConstraint: { Type: number, ...picksNamed('First', 'Second', 'Third') },
  addConstraints: {
    Constraints: list(row => row.length === 11 && isWellFormed('afterwards')(bondOfRow(row))),
  },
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

/**
 * Refuses a command that the real kernel wouldn't understand. If something is missing, the command itself has to
 * notice.
 */
export function checkForm(name: string, { Hid: _, ...given }: Parameters): void {
  const form = forms[name];
  if (!form) return;
  const known = Object.keys(form).filter(key => key in given);
  const wrong =
    Object.keys(given).find((key, i) => key !== known[i]) ?? known.find(key => !form[key]?.(given[key]));
  if (wrong) throw new Refusal(`命令格式有误：${name}.${wrong}`);
  if (name === 'addConstraint' && !isWellFormed('picked')({ type: given.Type, picks: picksOf(given) }))
    throw new Refusal(`命令格式有误：${name} ${given.Type}`);
}
