import { Vector3 } from 'three';
import { beforeAll, expect, it } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import type { CurveElement } from '../../model/elements/CurveElement.ts';
import type { Entity } from '../../model/entities/Entity.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { makeAxisEleInfo } from './commandElementInfoBuilder.ts';
import type { ElementInfo } from './ElementInfo.ts';
import * as named from './elementInfoBuilder.ts';
import * as references from './kernelReferences.ts';
import type { Picked } from './sharedInfo.ts';
import * as stored from './storedInfo.ts';

const { CURVE, DATUMLINE, DATUMPLANE, EDGE, FACE, ORIGINPOINT } = ElementType;

beforeAll(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

const all = (type: ElementType) => elementManager.elementList.filter(element => element.type === type);
const first = (type: ElementType) => all(type)[0] as (typeof elementManager.elementList)[0];
const curve = (type: GeomType) => all(CURVE).find(({ params }) => params.type === type) as CurveElement;
const pointOf = (type: GeomType, pntType: PointOnCurveType) =>
  curve(type).curvePoints.find(point => point.pntType === pntType) ?? first(ORIGINPOINT);

it('numbers the faces of a feature in the order in which they are named', () => {
  const [one = first(FACE), two = one] = all(FACE);
  const names = [two, one, two].map(face => named.makeElementInfo(face)?.name);
  expect(names).toEqual(['底板的面[0]', '底板的面[1]', '底板的面[0]']);
});

const { Start, Center } = PointOnCurveType;

it.each([
  ['a datum plane', () => first(DATUMPLANE), { name: '前视基准面' }, false],
  ['an axis', () => first(DATUMLINE), { name: 'X轴', id: 'X' }, true],
  ['the origin', () => first(ORIGINPOINT), { name: 'originPoint', id: 0 }, true],
  ['a sketch line', () => curve(GeomType.LINE), { name: '草图1的线[0]', type: CURVE }, false],
  ['the start of a line', () => pointOf(GeomType.LINE, Start), { name: '线的起点', pointType: Start }, true],
  [
    'the centre of a circle',
    () => pointOf(GeomType.CIRCLE, Center),
    { name: '圆的中心点', pointType: Center },
    false,
  ],
])('names %s', (_, element, info, isOfAxis) => {
  expect(named.makeElementInfo(element())).toMatchObject(info);
  const ofAxis = makeAxisEleInfo(element(), false);
  if (isOfAxis) expect(ofAxis).toMatchObject(info);
  else expect(ofAxis).toBeUndefined();
});

const infoOf = (element: Picked) => named.makeElementInfo(element) as ElementInfo;
const line = () => curve(GeomType.LINE);
const edgeInfo = () => infoOf(first(EDGE));
const lineInfo = () => infoOf(line());
const startOfLine = () => named.makePntInfoOnCurve(pointOf(GeomType.LINE, Start)) as ElementInfo;
const vertices = () => all(ElementType.VERTEX).slice(0, 2).map(infoOf);
const topoIds = () =>
  all(ElementType.VERTEX)
    .slice(0, 2)
    .map(({ topoId }) => topoId);
const xAxis = () => infoOf(first(DATUMLINE));
const place = { x: 1, y: 2, z: 3 };
const { buildAxis, buildPoint, buildAssemblyAxis, buildAssemblyPoint, buildAxisForDatumPlane } = references;

it.each<[string, () => unknown, () => unknown]>([
  ['an edge', () => buildAxis([edgeInfo()], place), () => ({ LineId: first(EDGE).topoId, Pnt: place })],
  [
    'two vertices',
    () => buildAxis(vertices() as [ElementInfo, ElementInfo]),
    () => {
      const [Pnt1, Pnt2] = topoIds().map(niId => ({ niId, niSnapType: 1 }));
      return { Pnt1, Pnt2 };
    },
  ],
  ['an axis of the document', () => buildAxis([xAxis()]), () => ({ v1: new Vector3(), v2: new Vector3(1) })],
  ['the start of a line', () => buildPoint(startOfLine(), 'id'), () => ({ niId: line().id, niSnapType: 2 })],
  [
    'the centre of a circle',
    () => buildPoint(infoOf(pointOf(GeomType.CIRCLE, Center)), 'id'),
    () => ({ niId: curve(GeomType.CIRCLE).id, niSnapType: Center }),
  ],
  [
    'the origin of an assembly',
    () => buildAssemblyPoint(infoOf(first(ORIGINPOINT))),
    () => ({ niId: null, niSnapType: 4, instanceId: null }),
  ],
  [
    'a line of an assembly',
    () => buildAssemblyAxis([lineInfo()], 'id'),
    () => ({ LineId: String(line().id), InstanceId1: null }),
  ],
  [
    'a circle across which a datum plane stands',
    () => buildAxisForDatumPlane(infoOf(curve(GeomType.CIRCLE))),
    () => ({ niCurveId: String(curve(GeomType.CIRCLE).id) }),
  ],
  [
    'a place on an edge',
    () => references.buildSnapPoint({ edgeId: first(EDGE).id, percentage: 0.3 }, 'id'),
    () => ({ u: 0.3, niId: first(EDGE).id, niSnapType: 7 }),
  ],
  [
    'a matched point',
    () => references.buildMatchPoint({ at: new Vector3(1, 2, 3), curveId: line().id, type: Start }, 'id'),
    () => ({ ...place, niSnapType: 2, niId: line().id }),
  ],
])('names %s to the kernel', (_, reference, expected) => {
  expect(reference()).toEqual(expected());
});

it('finds again what a feature was made of', () => {
  const [LineId, SnapId] = [line().id, line().id];
  const point = { SnapId, SnapType: Start };
  expect(stored.makeDirInfo({ DirType: 2, LineId })).toEqual([lineInfo()]);
  expect(stored.makeAxisInfo({ AxisType: 1, Pnt1: point, Pnt2: { SnapType: 4 } })).toEqual([
    startOfLine(),
    infoOf(first(ORIGINPOINT)),
  ]);
  expect(stored.makeDirInfo({ DirType: 19, LineId })).toEqual([]);
  expect(stored.makeAssLineInfo({ LineId: 'gone', CompId: 'gone' })).toBeUndefined();
});

it('names skipped copies and looks', () => {
  expect(named.makeSkipPointInfo({ id: '(3,4)' })).toMatchObject({ name: '(3,4)', dir1: 3, dir2: 4 });
  expect(named.makeSkipPointInfo({ id: 7 })).toBeUndefined();
  const looks = all(FACE).flatMap(face => named.makeElementAppearanceInfo(face) ?? []);
  expect(looks).toMatchObject([{ color: '#c0392b', alpha: 1 }]);
  const bodies = entityManager.entityList.flatMap(
    entity => named.makeEntityAppearanceInfo(entity as Entity) ?? [],
  );
  expect(bodies.at(-1)).toMatchObject({ name: '护罩', color: '#5dade2', alpha: 0.4 });
  expect([references.getItemType(FACE), references.getItemType('起点')]).toEqual(['面', '起点']);
});
