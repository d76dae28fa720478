// What the board of the legend shows, cell by cell. Points are counted from a cell's middle.
import type { Vec2 } from '../geometry/flat.ts';
import type { Plain } from '../messages/records.ts';
import { circle, type Outline, polygon, rectangle } from '../sweeping/outline.ts';

type Drawing = Plain<'DimensionDataMessage'>;
/** The hole that is measured, and what is drawn at it. */
export type Cell = { readonly hole?: Outline; readonly draw: (middle: Vec2) => Drawing };

const [RED, GREEN, BLUE, BLACK] = [1, 14, 23, 29];

const at = ([x, y]: Vec2, ...points: readonly Vec2[]): number[] =>
  points.flatMap(([dx, dy]) => [x + dx, y + dy, 0]);

const [LEFT, RIGHT, LOW, TOP] = [-13, 13, -10, 0];

function distance(Type: string, from: Vec2, to: Vec2, text: Vec2, look: Drawing = {}): Cell {
  const way: Vec2 = [to[0] - from[0], to[1] - from[1]];
  const Value = Math.hypot(...way);
  return {
    hole: rectangle((LEFT + RIGHT) / 2, (LOW + TOP) / 2, RIGHT - LEFT, TOP - LOW),
    draw: middle => ({
      Type,
      Value,
      Direction: [way[0] / Value, way[1] / Value, 0],
      GeomPnts: at(middle, from, from, to, to),
      Geometries: [from, to].map((point, i) => ({ GeomId: i + 1, SnapType: 1, PickPnt: at(middle, point) })),
      Position: at(middle, text),
      DimColor: BLACK,
      ...look,
    }),
  };
}
const wide = (look: Drawing = {}) => distance('Horizontal', [LEFT, TOP], [RIGHT, TOP], [0, 9], look);

const ROUND = 9;
const round = (Type: 'Radius' | 'Diameter', text: Vec2): Cell => ({
  hole: circle(0, 0, ROUND),
  draw: middle => ({
    Type,
    Value: Type === 'Radius' ? ROUND : 2 * ROUND,
    CenterPnt: at(middle, [0, 0]),
    GeomPnts: at(middle, [ROUND, 0], [0, ROUND]),
    Position: at(middle, text),
    DimColor: BLUE,
  }),
});

const [apex, along, up]: readonly [Vec2, Vec2, Vec2] = [
  [-16, -12],
  [12, -12],
  [4, 8],
];
const angle: Cell = {
  hole: polygon(apex, along, up),
  draw: middle => ({
    Type: 'ANGLE',
    Value: 45,
    CenterPnt: at(middle, apex),
    GeomPnts: at(middle, apex, along, apex, up),
    Position: at(middle, [18, 2]),
    DimColor: BLUE,
  }),
};

/** Its leader comes from the lower left and ends at the text. */
function label(Type: string, Text: string, look: Drawing = {}, lead: readonly Vec2[] = [[-24, -14]]): Cell {
  const text: Vec2 = lead.length > 0 ? [-12, 2] : [-14, -8];
  return {
    draw: middle => ({
      Type,
      Text,
      LeadType: lead.length,
      GeomPnts: at(middle, ...lead, text),
      Position: at(middle, text),
      RightArrowType: 1,
      DimColor: BLACK,
      ...look,
    }),
  };
}

/**
 * The form of the symbol and the texts at its seven places: the lay, two values, the allowance, the way of machining
 * above the bar, the roughness under it, a remark. A place without a text holds a carriage return.
 */
const roughness = (form: 1 | 2 | 3, texts: readonly string[], look: Drawing = {}) =>
  label(
    'Label_rough',
    [form, ...texts.map(text => text || '\r')].join('\n'),
    { DimColor: GREEN, ...look },
    [],
  );

const variable = { VariableName: 'width', VariableExpression: '26', VariableValue: 26, SystemValue: 26 };
const frame = '<TLOC><TSE><FDIA>0.1<MAXM><TSE>A<TSE>B';

export const cells: readonly (readonly [name: string, cell: Cell])[] = [
  ['水平尺寸', wide()],
  ['竖直尺寸', distance('Vertical', [RIGHT, LOW], [RIGHT, TOP], [22, -5])],
  ['对齐尺寸', distance('Diagonal', [LEFT, LOW], [RIGHT, TOP], [-4, 7])],
  ['变量尺寸', wide({ DimVariable: variable })],
  ['角度', angle],

  ['上下偏差', wide({ TolType: 1, Text: '0.05\n-0.02' })],
  ['括号偏差', wide({ TolType: 2, Text: '0.05\n-0.02' })],
  ['极限尺寸', wide({ TolType: 3, Text: '0.05\n-0.02', TolPrecision: 2 })],
  ['对称公差', wide({ TolType: 4, Text: '0.05' })],
  ['参考公差', wide({ TolType: 5, Text: '0.05' })],

  ['半径 内', round('Radius', [3, 3])],
  ['半径 外', round('Radius', [16, 12])],
  ['直径 内', round('Diameter', [3, 3])],
  ['直径 外', round('Diameter', [16, 12])],
  ['带文字', wide({ TolType: 4, Text: '0.1\n\n2处' })],

  ...Array.from({ length: 8 }, (_, i): [string, Cell] => [
    `箭头 ${2 * i + 1} ${2 * i + 2}`,
    wide({ LeftArrowType: 2 * i, RightArrowType: 2 * i + 1, ArrowPos: i % 2 ? 2 : 1 }),
  ]),
  ['虚线', wide({ DimLineType: 2, DimLineWidth: 1 })],
  ['点划线', wide({ DimLineType: 4, DimLineWidth: 1 })],

  [
    '注释',
    label('Label_std', '倒角*^*C1', { IsBold: 1 }, [
      [-28, -14],
      [-22, 2],
    ]),
  ],
  ['圆框', label('Label_std', '12', { FrameType: 1 })],
  ['方框', label('Label_std', '淬火', { FrameType: 3, DimColor: BLUE })],
  ['旗框', label('Label_std', '见A', { FrameType: 4 })],
  ['检验框', label('Label_std', '检', { FrameType: 5, IsItalic: 1 })],

  ['粗糙度', roughness(1, ['', '', '', '', '', 'Ra 6.3', ''])],
  ['去除材料', roughness(2, ['', '', '', '', '', 'Ra 1.6', ''])],
  ['不去除材料', roughness(3, ['', '', '', '', '', 'Ra 25', ''])],
  ['所有表面', roughness(2, ['⊥', '', '', '0.4', '铣', 'Ra 3.2', ''], { IsAllSurfaces: 1 })],
  ['文字', label('Text', '未注圆角 R2', {}, [])],

  ['基准 A', label('Label_refer', 'A', { FrameType: 1 })],
  ['基准 B', label('Label_refer', 'B', { FrameType: 2 })],
  ['基准 C', label('Label_refer', 'C', { FrameType: 3 })],
  ['基准目标', label('Label_refpar', '<FDIA>8\nA1', { DimColor: BLUE })],
  ['垂直度', label('Label_geotol', '<TPER><TSE>0.05<TSE>A<TC=0>*^*', { DimColor: RED })],

  ['位置度', label('Label_geotol', `${frame}<TC=0>4×<FDIA>8*^*`, { DimColor: RED })],
  [
    '复合公差',
    label('Label_geotol', `${frame}\n<TPAR><TSE>0.05<TSE>A<TC=0>4×<FDIA>8*^*见注1`, { DimColor: RED }),
  ],
];
