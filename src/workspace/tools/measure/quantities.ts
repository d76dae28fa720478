// What the kernel measures, by its names, and how it reads in the user's units.
import type { Row } from '../units/Figures.tsx';
import { type Figure, inAngle, inLength } from '../units/units.ts';
import { userOptionManager } from '../units/userOptionManager.ts';

export type Measures = Readonly<Record<string, unknown>>;

const labels: Readonly<Record<string, string>> = {
  Length: '长度',
  ArcLength: '弧长',
  TotalLength: '总长度',
  Perimeter: '周长',
  Radius: '半径',
  Diameter: '直径',
  Chord: '弦长',
  Area: '面积',
  Areas: '总面积',
  Angle: '角度',
  Distance: '距离',
  VerticalDistance: '垂直距离',
  AxisDistance: '轴间距离',
  CenDistance: '中心距离',
  MinDistance: '最小距离',
  IsCross: '发生交叉',
  // For the three coordinates, whose names are only the letter of an axis.
  '': '坐标',
  Center: '中心',
};

/** Points are shown in the model alone, and so is the largest distance. */
const isHidden = (name: string) => name.includes('Point') || /^(Max|DeltaMax)/.test(name);

function figureOf(name: string, measured: unknown): Figure & { precision: number } {
  const value = Number(measured);
  const { length, angle, lengthPrecision, angularPrecision } = userOptionManager.state;
  if (name === 'Angle') return rounded(inAngle(value, angle), angularPrecision);
  if (name === 'IsCross') return rounded({ value, unit: '' }, 0);
  return rounded(inLength(value, length, name.startsWith('Area') ? 2 : 1), lengthPrecision);
}

const rounded = ({ value, unit }: Figure, precision: number) => ({
  value: Number(value.toFixed(precision)),
  unit,
  precision,
});

/** The three coordinates of a point or a way share a row. */
export function rowsOf(measures: Measures): Row[] {
  const rows = new Map<string, { label: string; values: string[]; unit: string }>();
  for (const [name, measured] of Object.entries(measures)) {
    if (isHidden(name)) continue;
    const { value, unit, precision } = figureOf(name, measured);
    const key = name.replace(/[XYZ]$/, '');
    const row = rows.get(key) ?? { label: labels[key] ?? key, values: [], unit };
    row.values.push(value.toFixed(precision));
    rows.set(key, row);
  }
  return [...rows.values()];
}

/** In its shortest form, as it stands beside a line. */
export function textOf(name: string, measured: unknown): string {
  const { value, unit } = figureOf(name, measured);
  return `${value}${unit}`;
}
