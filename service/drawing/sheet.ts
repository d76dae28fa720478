// The sheet around the views: its size, its frame and the title block.
import type { PdfPage } from './PdfPage.ts';

/** What the user has chosen. */
export type Choice = {
  /** From 0 for A4 to 4 for A0. */
  readonly drawingSize?: number;
  /** 1 for an upright sheet. */
  readonly drawingType?: number;
  readonly hiddenLinesVisible?: number;
};

export type Sheet = {
  readonly name: string;
  readonly width: number;
  readonly height: number;
  /** The width of its boldest lines but the frame: a large sheet is seen from farther away. */
  readonly pen: number;
};

const sizes = [
  { name: 'A4', short: 210, long: 297, pen: 0.35 },
  { name: 'A3', short: 297, long: 420, pen: 0.35 },
  { name: 'A2', short: 420, long: 594, pen: 0.5 },
  { name: 'A1', short: 594, long: 841, pen: 0.5 },
  { name: 'A0', short: 841, long: 1189, pen: 0.7 },
] as const;

export function sheetOf({ drawingSize = 4, drawingType }: Choice): Sheet {
  const { name, short, long, pen } = sizes[drawingSize] ?? sizes[4];
  const [width, height] = drawingType === 1 ? [short, long] : [long, short];
  return { name, width, height, pen };
}

export const margin = { left: 20, other: 10 } as const;
export const block = { width: 180, height: 20 } as const;

/** Without views there is no scale. */
export function drawFrame(page: PdfPage, sheet: Sheet, name: string, scale = ''): void {
  const { width, height } = sheet;
  const { left, other } = margin;
  page.pen(0.7);
  page.rectangle(left, other, width - left - other, height - 2 * other);
  const [x, y] = [width - other - block.width, other];
  page.rectangle(x, y, block.width, block.height);
  page.pen(0.25);
  for (const column of [100, 140])
    page.line([
      [x + column, y],
      [x + column, y + block.height],
    ]);
  page.line([
    [x + 100, y + 10],
    [x + block.width, y + 10],
  ]);
  const cell = (column: number, row: number, label: string, text = '') => {
    page.text(x + column + 2, y + row + 6.7, 2, label);
    page.text(x + column + 2, y + row + 2, 3.5, text);
  };
  page.text(x + 2, y + 16.7, 2, '名称');
  drawName(page, x + 2, y, name);
  cell(100, 10, '比例', scale);
  cell(140, 10, '图幅', sheet.name);
  cell(100, 0, '日期', new Date().toLocaleDateString('sv'));
  cell(140, 0, '投影');
  drawSymbol(page, x + 160, y + 5);
}

/** A long name takes two lines. */
function drawName(page: PdfPage, x: number, y: number, name: string): void {
  const room = block.width - 84;
  const signs = [...name];
  const half = Math.ceil(signs.length / 2);
  const lines =
    widthOf(name) * 4 > room ? [signs.slice(0, half).join(''), signs.slice(half).join('')] : [name];
  const size = Math.min(7 / lines.length, ...lines.map(line => room / widthOf(line)));
  for (const [i, line] of lines.entries())
    page.text(x, y + (lines.length - i) * 6.5 - 1 - size / 4, size, line);
}

/** In ems, rather too wide than too narrow. */
const widthOf = (text: string): number =>
  [...text].reduce((width, sign) => width + (sign > '~' ? 1 : /[A-Z]/.test(sign) ? 0.8 : 0.6), 0);

/** First-angle projection: a cone without its tip, and beside it what is seen of it from the left. */
function drawSymbol(page: PdfPage, x: number, y: number): void {
  page.line([
    [x - 5, y - 1.5],
    [x + 1, y - 3],
    [x + 1, y + 3],
    [x - 5, y + 1.5],
    [x - 5, y - 1.5],
  ]);
  page.circle(x + 8, y, 1.5);
  page.circle(x + 8, y, 3);
}
