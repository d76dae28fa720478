// What the kernel measures, by its names, and how it reads in the user's units.
import { type Figure, inAngle, inLength } from '../units/units.ts';
import { userOptionManager } from '../units/userOptionManager.ts';

export type Measures = Readonly<Record<string, unknown>>;

const areas = { Area: '面积', Areas: '总面积' };
const lengths = {
  Length: '长度',
  ArcLength: '弧长',
  TotalLength: '总长度',
  Perimeter: '周长',
  Radius: '半径',
  Diameter: '直径',
  Chord: '弦长',
  Distance: '距离',
  VerticalDistance: '垂直距离',
  AxisDistance: '轴间距离',
  CenDistance: '中心距离',
  MinDistance: '最小距离',
  CenterX: 'X',
  CenterY: 'Y',
  CenterZ: 'Z',
};

/** Points show in the model, and the largest distance only there. */
const isHidden = (name: string) => name.includes('Point') || /^(Max|DeltaMax)/.test(name);

export interface Quantity extends Figure {
  label: string;
  precision: number;
}

export function quantityOf(name: string, value: number): Quantity {
  const { length, angle, lengthPrecision, angularPrecision } = userOptionManager.state;
  if (name === 'Angle') return { label: '角度', precision: angularPrecision, ...inAngle(value, angle) };
  const area = areas[name as keyof typeof areas];
  const label = area ?? lengths[name as keyof typeof lengths] ?? name;
  return { label, precision: lengthPrecision, ...inLength(value, length, area ? 2 : 1) };
}

export const quantitiesOf = (measures: Measures): Quantity[] =>
  Object.entries(measures)
    .filter(([name]) => !isHidden(name))
    .map(([name, value]) => quantityOf(name, Number(value)));

/** In its shortest form, as it stands beside a line. */
export const textOf = ({ value, unit, precision }: Quantity): string =>
  `${Number(value.toFixed(precision))}${unit}`;
