import { beforeAll, expect, it } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import type { CurveElement } from '../../model/elements/CurveElement.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import * as byPosition from './commandElementInfoBuilder.ts';
import * as byType from './elementInfoBuilder.ts';

const { CURVE, DATUMLINE, DATUMPLANE, FACE, ORIGINPOINT, POINTONCURVE } = ElementType;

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
  const [one, two] = all(FACE);
  const names = [two, one, two].map(face => byType.makeElementInfo(face)?.name);
  expect(names).toEqual(['底板的面[0]', '底板的面[1]', '底板的面[0]']);
});

const { Start, Center } = PointOnCurveType;
const start = { name: '线的起点', type: '起点', position: 'start', elementType: POINTONCURVE };

it.each([
  ['a datum plane', () => first(DATUMPLANE), { name: '前视基准面' }],
  ['an axis', () => first(DATUMLINE), { name: 'X轴', id: 'X' }],
  ['the origin', () => first(ORIGINPOINT), { name: 'originPoint', id: 0 }],
  ['a sketch line', () => curve(GeomType.LINE), { name: '草图1的线[0]', type: CURVE }],
  ['the start of a line', () => pointOf(GeomType.LINE, Start), { name: '线的起点', pointType: Start }, start],
  [
    'the centre of a circle',
    () => pointOf(GeomType.CIRCLE, Center),
    { name: '圆的中心点', pointType: Center },
    null,
  ],
])('names %s', (_, element, info, infoByPosition: object | null = info) => {
  expect(byType.makeElementInfo(element())).toMatchObject(info);
  const asAxis = byPosition.makeAxisEleInfo(element(), false);
  if (infoByPosition === null) expect(asAxis).toBeUndefined();
  else expect(asAxis ?? byPosition.makeElementInfo(element())).toMatchObject(infoByPosition);
});
