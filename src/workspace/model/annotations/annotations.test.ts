import { Matrix4, Raycaster, Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementOf, received } from '../testPart.ts';
import { DimensionElement } from './DimensionElement.ts';
import type { DimensionParams, DrawingRecord } from './DimensionParams.ts';
import { toleranceRows } from './drawings/toleranceFrame.ts';
import { toleranceTexts } from './drawings/valueText.ts';
import { PmiFeatures } from './PmiFeatures.ts';
import { getToleranceSymbol } from './symbolCodes.ts';
import { ViewManager } from './viewManager.ts';

const deviations = '0.050\r\n-0.050';

test.each([
  [{ tolType: 1, text: deviations }, ['20', '+0.050', '-0.050']],
  [{ tolType: 2, text: deviations }, ['20', '(+0.050', '-0.050)']],
  [{ tolType: 3, text: deviations, tolPrecision: 2 }, ['', '20.05', '19.95']],
  [{ tolType: 3, text: deviations, tolPrecision: 0 }, ['', '20', '19']],
  [{ tolType: 4, text: deviations }, ['20', '±0.05', '']],
  [{ tolType: 5, text: '0.050' }, ['20', '(±0.05)', '']],
  [{ tolType: 0, text: `${deviations}\n2×` }, ['20', '', '', '2×']],
  [{ tolType: 4, text: '' }, ['20']],
])('deviations %j are written as %j', (look, texts) => {
  expect(toleranceTexts('20', { systemValue: 20, ...look } as DrawingRecord)).toEqual(texts);
});

test.each([
  [
    { TolPrecision: 2, FontSize: 12 },
    { tolPrecision: 2, fontSize: 12 },
  ],
  [
    { TolPrecision: -1, FontSize: -3 },
    { tolPrecision: undefined, fontSize: undefined },
  ],
  [
    { TolPrecision: 5000, FontSize: 40_000 },
    { tolPrecision: 10, fontSize: 200 },
  ],
])('a dimension of %j can be drawn', (look, params) => {
  const element = elementOf({ T: ElementType.DIMENSION, ID: 1, DimensionData: look });
  expect((element as DimensionElement).params).toMatchObject(params);
});

const rowsOf = (text: string) =>
  toleranceRows(text).map(({ cells, bordered }) => (bordered ? '|' : '') + cells.join('|'));

test.each([
  ['<TPER><TSE>0.05<TSE>A<TC=0>*^*', ['', '|⊥|0.05|A', '']],
  [
    '<TLOC><TSE><FDIA>0.1<MAXM><TSE>A\r\n<TSE>lost\n<TPAR><TSE><TSE>B<TC=0>4×<FDIA>8*^*note',
    ['4×Ø8', '|⌖|Ø0.1Ⓜ|A', '|//|B', 'note'],
  ],
  ['<TLOC><TSE>1<TSE>2<TSE>3<TSE>4<TSE>5<TSE>6', ['', '|⌖|1|2|3|4|5', '']],
])('the frame of %j has the rows %j', (text, rows) => {
  expect(rowsOf(text)).toEqual(rows);
});

test('codes of symbols are read with blanks in them, others are shown as they come', () => {
  expect(['< FDIA >', '<STTOL>', '<NEW>', 'A'].map(getToleranceSymbol)).toEqual(['Ø', '<ST>', '<NEW>', 'A']);
});

function drawn(dimensionType: string, params: DimensionParams) {
  const element = new DimensionElement();
  element.dimensionType = dimensionType;
  element.params = { ...params };
  element.buildObject3d();
  if (!element.drawing) throw new Error('nothing was drawn');
  return element.drawing;
}

/** Ends of all lines, in the plane of the drawing. */
function linesOf({ ink }: ReturnType<typeof drawn>): number[][] {
  const lines: number[][] = [];
  ink.styled.eachSegment((numbers, at) =>
    lines.push([0, 1, 3, 4].map(i => Math.round((numbers[at + i] ?? 0) * 10) / 10)),
  );
  return lines;
}

const measured = { geomPnts: [0, 0, 0, 40, 0, 0, 40, 0, 0], direction: [1, 0, 0] } as const;

test.each([
  ['between its extension lines', 100, 20, [-20, 0, 20, 0]],
  // Five figures are 48 units wide.
  ['wider than what it measures', 12345, 20, [-24, 0, 24, 0]],
  ['beside what it measures', 100, -10, [-14.4, 0, 50, 0]],
])('the line of a dimension runs under its text %s', (_, systemValue, x, line) => {
  const drawing = drawn('Horizontal', { ...measured, systemValue, position: new Vector3(x, 30, 0) });
  expect(linesOf(drawing)[0]).toEqual(line);
});

test('points picked before and behind the plane of a dimension are measured in it', () => {
  const element = new DimensionElement();
  element.dimensionType = 'Vertical';
  element.geometries = [
    { GeomId: 3, SnapType: 0, PickPnt: [0, 0, 25] },
    { GeomId: 4, SnapType: 0, PickPnt: [40, 0, -7] },
  ];
  element.params = {
    ...measured,
    refPlane: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0],
    systemValue: 40,
    position: new Vector3(20, 30, 0),
  };
  element.buildObject3d();
  const heights: (number | undefined)[] = [];
  element.drawing?.ink.styled.eachSegment((numbers, at) => heights.push(numbers[at + 2], numbers[at + 5]));
  expect(heights).toEqual([0, 0, 0, 0, 0, 0]);
});

test('a moved label keeps the bend of its leader beside the text', () => {
  const label = drawn('Label_std', {
    text: 'C1',
    leadType: 2,
    geomPnts: [0, 0, 0, 10, 10, 0, 40, 10, 0],
    position: new Vector3(40, 10, 0),
  });
  label.setPosition(new Vector3(70, 30, 0));
  expect(label.getStartPosition().toArray()).toEqual([0, 0, 0]);
  expect(linesOf(label).at(-1)).toEqual([10, 20, 30, 20]);
});

test('a tap hits a dimension on its text and on its lines', () => {
  const drawing = drawn('Horizontal', { ...measured, systemValue: 100, position: new Vector3(20, 30, 5) });
  const hitsAt = (x: number, y: number) =>
    new Raycaster(new Vector3(x, y, 100), new Vector3(0, 0, -1)).intersectObject(drawing).length > 0;
  expect([hitsAt(20, 38), hitsAt(5, 30), hitsAt(0, 15), hitsAt(20, 15)]).toEqual([true, true, true, false]);
});

test('steps of annotations stand in the order of their chain, whatever else a load says of them', () => {
  const step = (ID: number, Parent: number, more: Plain<'FeatureData'> = {}) => ({
    ID,
    Parent,
    Type: 'Label',
    Opt: 'Add',
    Status: 'Normal',
    ...more,
  });
  const message = received({
    Data: {
      kind: 'AssemblyPartData',
      FeatureDatas: [
        step(9, 8, { Status: 'RollBack' }),
        step(8, 7, { Status: 'Suppressed' }),
        step(7, -1),
        step(6, 7, { Opt: 'Edit' }),
        step(5, 9, { Opt: 'Update', Status: 'Failed' }),
      ],
    },
  });
  const data = ModelDataReader.getData<'AssemblyPartData'>(message);
  const features = new PmiFeatures();
  features.load(ModelDataReader.getFeatureDatasObjArray(data) ?? []);
  expect(
    features.featureList.map(({ id, normal, suppressed, rolledOff }) => [id, normal, suppressed, rolledOff]),
  ).toEqual([
    [7, true, false, false],
    [8, true, false, false],
    [9, true, false, false],
    [5, false, false, false],
  ]);
});

test.each([
  [['视图1', '视图3'], 4],
  [['视图4', '视图3'], 5],
  [[], 1],
])('after views named %j the next one has the number %i', (names, index) => {
  const views = new ViewManager();
  const rest = { categoryName: 'CustomView', viewMatrix: new Matrix4(), relPMIList: [] };
  views.addCustomViews(names.map((viewName, id) => ({ id, viewName, ...rest })));
  expect(views.getViewIndex()).toBe(index);
});

test('of two views with one name only the chosen one counts as such', () => {
  const views = new ViewManager();
  const rest = { viewName: '视图1', categoryName: 'CustomView', viewMatrix: new Matrix4(), relPMIList: [] };
  const [mine, theirs] = [1, 2].map(id => ({ id, ...rest }));
  views.customViews = [mine, theirs].flatMap(view => view ?? []);
  views.active = { id: 1, ...rest };
  expect(views.chosen).toBe(mine);
});
