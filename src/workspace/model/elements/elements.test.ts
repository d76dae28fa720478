import { Matrix4, Vector3 } from 'three';
import { beforeEach, describe, expect, it } from 'vitest';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { DataModeType } from '../../../common/dataMode.ts';
import { ElementType, GeomType, ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { boxOf } from '../../scene/registry/shownGeometries.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { drawn, elementOf, emptyWorkspace } from '../testPart.ts';
import type { ConstraintElement } from './ConstraintElement.ts';
import type { CurveElement, CurveParams } from './CurveElement.ts';
import type { EdgeElement } from './EdgeElement.ts';
import type { FaceElement } from './FaceElement.ts';
import type { Spline } from './Spline.ts';

const { Start, End, Middle, Center, OnCurve, Interpolation, SplineStartDir, SplineEndDir } = PointOnCurveType;

// A pixel is a unit of the world at this size, and the tolerance 5 of them.
beforeEach(() => void emptyWorkspace());

const Geom = { L: 20, SP: [0, 0, 0], MP: [10, 0, 0], EP: [20, 0, 0], SV: [1, 0, 0], EV: [1, 0, 0] };
const D = [{ T: 'c', V: [0, 0, 0, 10, 0, 0, 20, 0, 0] }];
const line = (T: ElementType, short = 1): Plain<'ElementData'> => ({
  ID: 7,
  T,
  G: GeomType.LINE,
  A: { Geom: { ...Geom, MP: [10 * short, 0, 0], EP: [20 * short, 0, 0] } },
  D,
});

describe('the point that a pick on a line means', () => {
  const picks: [string, number, number, PointOnCurveType, PointOnCurveType][] = [
    ['the start', 1, 0, Start, Start],
    ['the end', 1, 19, End, End],
    ['between, too far from any', 1, 5, OnCurve, OnCurve],
    ['halfway between start and middle', 0.4, 2, Middle, Start],
    ['halfway between middle and end', 0.4, 6, End, Middle],
  ];
  it.each(picks)('is %s', (_, short, x, onEdge, onCurve) => {
    const pick = new Vector3(x, 0, 0);
    const [edge, curve] = [ElementType.EDGE, ElementType.CURVE].map(type => elementOf(line(type, short)));
    expect((edge as EdgeElement).getPickPointType(pick)).toBe(onEdge);
    expect((curve as CurveElement).getPickPointType(pick)).toBe(onCurve);
    const moved = new Matrix4().makeTranslation(0, 50, 0);
    expect((edge as EdgeElement).getPickPointType(new Vector3(x, 50, 0), moved)).toBe(onEdge);
  });
});

it.each([DataModeType.JSON, DataModeType.FlatBuffer])('an edge keeps its geometry in data mode %i', mode => {
  const Curve = { kind: 'AttributeArcData' as const, SA: 1, EA: 4, R: 5, CP: [6, 7, 8] };
  const A = { Geom: { L: 15, SP: [1, 2, 3], MP: [4, 5, 6], EP: [7, 8, 9], EV: [0, 0, 1] }, Curve };
  const edge = elementOf({ ID: 7, T: ElementType.EDGE, G: GeomType.ARC, A, D }, false, mode);
  const { params } = edge as EdgeElement & { params: CurveParams };
  expect([params.type, params.length, params.startAngle, params.endAngle, params.radius]).toEqual([
    GeomType.ARC,
    15,
    1,
    4,
    5,
  ]);
  expect(params).toMatchObject({ startPoint: [1, 2, 3], middlePoint: [4, 5, 6], endPoint: [7, 8, 9] });
  expect(params).toMatchObject({ startVector: undefined, endVector: [0, 0, 1], centerPoint: [6, 7, 8] });
});

it('gives an edge its middle point once', () => {
  const edge = elementOf(line(ElementType.EDGE)) as EdgeElement;
  expect(edge.buildMiddlePoint()?.params.position).toEqual(new Vector3(10, 0, 0));
  expect(edge.buildMiddlePoint()).toBeUndefined();
  expect(edge.obj3d?.children).toHaveLength(2);
});

describe('a sketch curve', () => {
  const message = { Index: 1, Status: 2, SnapStatus: [0, 3, 1], Reference: false };
  const sketched = (Message: Plain<'MessageData'>, G: number = GeomType.LINE): Plain<'ElementData'> => ({
    ...line(ElementType.CURVE),
    G,
    A: { Message, Geom, Curve: { kind: 'AttributeArcData', CP: [10, 0, 0], R: 10, SA: 0, EA: 6 } },
  });
  const look = (element: CurveElement) => drawn(element)[0]?.material;

  it('shows the verdict of the solver only while its sketch is edited', () => {
    expect(look(elementOf(sketched(message), true) as CurveElement)).toBe(
      materialStore.getMaterial('SketchCurveMaterials', 'over'),
    );
    expect(look(elementOf(sketched(message)) as CurveElement)).toBe(
      materialStore.getMaterial('SketchCurveMaterials', 'outwork'),
    );
  });

  it('is drawn dashed, with dots between, when it is for construction', () => {
    const curve = elementOf(sketched({ ...message, Reference: true }), true) as CurveElement;
    const dashes = materialStore.getMaterial('ReferenceMaterials', 'over');
    expect(look(curve)).toBe(dashes);
    expect(drawn(curve)[1]?.material).toBe(dashes.getDotLineMaterial());
    expect(curve.line?.geometry.getAttribute('instanceDistanceEnd')).toBeDefined();
  });

  it.each([
    ['line', GeomType.LINE, [Center, Start, End, Middle]],
    ['arc', GeomType.ARC, [Center, Start, End, Middle]],
    ['circle', GeomType.CIRCLE, [Center]],
  ])('has the points of a %s', (_, type, points) => {
    const curve = elementOf(sketched(message, type), true) as CurveElement;
    const expected = type === GeomType.LINE ? points.slice(1) : points;
    expect(curve.curvePoints.map(({ pntType }) => pntType)).toEqual(expected);
    const looks = curve.curvePoints.map(point => drawn(point)[0]?.material);
    const start = curve.curvePoints.findIndex(({ pntType }) => pntType === Start);
    if (start >= 0) expect(looks[start]).toBe(materialStore.getMaterial('VertexMaterials', 'fix'));
  });

  it('is fitted into the view without its centre, which may lie far away', () => {
    const Curve = { kind: 'AttributeArcData' as const, CP: [10, 5000, 0], R: 5000, SA: 0, EA: 0.004 };
    const arc = elementOf({ ...line(ElementType.CURVE), G: GeomType.ARC, A: { Geom, Curve } });
    expect(arc.obj3d && boxOf(arc.obj3d).max).toEqual(new Vector3(20, 0, 0));
  });
});

describe('a spline through four points', () => {
  const record: Plain<'ElementData'> = {
    ID: 9,
    T: ElementType.CURVE,
    G: GeomType.INTERPOLATIONNURBSCURVE,
    A: {
      Message: { SnapStatus: [0, 2, 0, 3, 1, 1] },
      Geom: { ...Geom, EP: [60, 0, 0] },
      Curve: {
        kind: 'AttributeNurbsData',
        HD: { ST: [0, 2, 0], SL: 8, ET: [0, 0, 1], EL: 10 },
        IntpPnts: [0, 0, 0, 20, 0, 0, 40, 0, 0, 60, 0, 0],
      },
    },
    D,
  };

  it('shows them and its tangents while its sketch is edited', () => {
    const spline = elementOf(record, true) as Spline;
    expect(spline.curvePoints.map(({ pntType, index }) => [pntType, index])).toEqual([
      [SplineStartDir, 0],
      [Start, 1],
      [Interpolation, 2],
      [Interpolation, 3],
      [End, 4],
      [SplineEndDir, 5],
    ]);
    expect(spline.curvePoints[0]?.params.position).toEqual(new Vector3(0, 8, 0));
    expect(spline.curvePoints[5]?.params.position).toEqual(new Vector3(60, 0, -10));
    expect(spline.obj3d?.getObjectsByProperty('name', 'handleLine')).toHaveLength(2);
    expect(spline.curvePoints.map(point => point.getSnapStatus())).toEqual([1, 2, 1, 3, 1, 1]);
    expect(spline.getPickPointType(new Vector3(41, 0, 0))).toBe(Interpolation);
    expect(spline.getPickPointIndex(new Vector3(41, 0, 0))).toBe(2);
  });

  it('has only its ends in a finished sketch', () => {
    const spline = elementOf(record) as Spline;
    expect(spline.curvePoints.map(({ pntType }) => pntType)).toEqual([Start, End]);
    expect(spline.getPickPointType(new Vector3(41, 0, 0))).toBe(OnCurve);
  });

  it('is picked with its body as an edge', () => {
    const edge = elementOf({ ...record, T: ElementType.EDGE }) as Spline;
    expect(edge.curvePoints).toEqual([]);
    expect(edge.obj3d?.children.map(({ type }) => type)).toEqual(['LineSegments']);
  });
});

describe('a face', () => {
  const square = { T: 't', V: [0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0] };
  const cornersOf = (data: Plain<'DiscreteInforData'>) => {
    const face = elementOf({ ID: 1, T: ElementType.FACE, D: [data] }) as FaceElement;
    return Array.from(drawn(face)[0]?.geometry.index?.array ?? []);
  };

  it('unrolls triangles and strips that come without an index', () => {
    expect(cornersOf({ ...square, FT: 7, FN: 2 })).toEqual([0, 1, 2, 2, 1, 3]);
    expect(cornersOf({ T: 't', V: [...square.V, ...square.V.slice(0, 6)], FT: 6, FN: 2 })).toEqual([
      0, 1, 2, 3, 4, 5,
    ]);
  });

  it('keeps its triangles apart beyond the reach of 16 bits', () => {
    const count = 70_000;
    const corners = cornersOf({ T: 't', V: new Float32Array(3 * (count + 2)), FT: 7, FN: count });
    expect(corners.at(-1)).toBe(count + 1);
  });

  it('gets normals where the service sends none that fit', () => {
    const face = elementOf({
      ID: 1,
      T: ElementType.FACE,
      D: [{ ...square, I: [0, 1, 2], N: [1] }],
    }) as FaceElement;
    expect([...(face.patches[0]?.normal?.slice(0, 3) ?? [])]).toEqual([0, 0, 1]);
  });
});

it('ties a constraint to the points that it binds, and shows its verdict and its selection', () => {
  for (const ID of [1, 2]) sketchManager.addElement(elementOf({ ...line(ElementType.CURVE), ID }, true));
  const Geometries = [
    { GeomId: 1, SnapType: End },
    { GeomId: 2, SnapType: Start },
    { GeomId: 99, SnapType: Start },
  ];
  const constraint = (Type: number, Status = 1) =>
    elementOf({
      ID: 3,
      T: ElementType.CONSTRAINT,
      ConstraintData: { Type, Status, Geometries, Position: [0, 0, 0], OffsetVector: [0, 1, 0] },
    }) as ConstraintElement;

  expect(
    constraint(5)
      .getRefElements()
      .map(({ id }) => id),
  ).toEqual([1, '1_1', 2, '2_0']);
  expect(
    constraint(16)
      .getRefElements()
      .map(({ id }) => id),
  ).toEqual(['1_1', '2_0']);

  const tangency = constraint(17, 2);
  tangency.buildObject3d();
  const materials = () => drawn(tangency).map(({ material }) => material);
  const [symbol, plate] = (['TangentOver1', 'TangentOver2'] as const).map(key =>
    materialStore.getMaterial('ConstraintMaterials', key),
  );
  expect(materials()).toEqual([symbol, plate]);
  tangency.setViewState(ViewState.Selected);
  expect(materials()).toEqual([symbol, plate?.selectMaterial]);
});
