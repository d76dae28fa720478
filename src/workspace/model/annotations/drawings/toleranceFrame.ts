import { type TextBlock, typeset } from '../../../scene/text/typeset.ts';
import { getToleranceSymbol, withSymbols } from '../symbolCodes.ts';
import type { Drawing } from './Drawing.ts';
import { linesOf } from './labelText.ts';

const [cellEnd, frameEnd] = ['<TSE>', '<TC=0>'];
const [mostRows, mostCells] = [4, 6];

interface Row {
  cells: readonly string[];
  /** False for the texts above and below the frame. */
  bordered: boolean;
}

/** A cell that is one single code shows its symbol. */
function cellText(cell: string): string {
  const codes = cell.match(/<[^<>]*>/g) ?? [];
  const [code = ''] = codes;
  return codes.length === 1 ? cell.replace(code, getToleranceSymbol(code)) : cell;
}

/** The service writes the rows of the frame, then the text above it and the text below. */
export function toleranceRows(text = ''): Row[] {
  const [frame = '', beside = ''] = text.split(frameEnd);
  const [above = '', below = ''] = beside.split('*^*');
  // The row above exists even without a text, because the frame hangs from the end of the leader.
  const plain = (line: string): Row[] => {
    const [first, ...others] = linesOf(withSymbols(line)).map(cellText);
    return [
      { cells: first ? [first] : [], bordered: false },
      ...others.map(cell => ({ cells: [cell], bordered: true })),
    ];
  };
  const rows = frame
    .split(/[\r\n()]+/)
    .slice(0, mostRows)
    .map(row => row.split(cellEnd).slice(0, mostCells))
    .filter(([first]) => first)
    .map(cells => ({
      cells: cells.filter(Boolean).map(cell => cellText(withSymbols(cell))),
      bordered: true,
    }));
  return [...plain(above), ...rows, ...plain(below)];
}

/** Rows of boxes. The symbols, which come first, stand in boxes of one width. */
export const toleranceFrame: Drawing = ({ text, angle = 0 }) => {
  const rows = toleranceRows(text).map(({ cells, bordered }) => ({
    bordered,
    cells: cells.map(cell => typeset(cell)),
  }));
  const padding = 4;
  const widthOf = (cell: TextBlock | undefined) => (cell?.width ?? 0) + padding;
  const symbolWidth = Math.max(0, ...rows.map(row => (row.bordered ? widthOf(row.cells[0]) : 0)));
  const lengths = rows.map(({ cells, bordered }) =>
    cells.map((cell, i) => (bordered && i === 0 ? symbolWidth : widthOf(cell))),
  );
  const { height } = typeset('');
  const size = {
    width: Math.max(0, ...lengths.map(row => row.reduce((sum, length) => sum + length, 0))),
    height: height * rows.length,
  };
  const [cos, sin] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)];

  return (ink, anchor) => {
    ink.read(cos, sin);
    const { turn, unit } = ink;
    // The frame is turned as a whole. If each cell were turned by itself, they would stand in the wrong order.
    const at = (right: number, up: number) => {
      const x = unit * (turn.along > 0 ? right : size.width - right);
      const y = unit * (turn.up > 0 ? up : 2 * height - size.height - up);
      return { x: anchor.x + x * cos - y * sin, y: anchor.y + x * sin + y * cos };
    };
    rows.forEach(({ cells, bordered }, row) => {
      const [bottom, top] = [-row * height, (1 - row) * height];
      let left = 0;
      cells.forEach((cell, i) => {
        const right = left + (lengths[row]?.[i] ?? 0);
        ink.text(cell, at((left + right) / 2, (bottom + top) / 2));
        if (bordered) ink.line(...corners(left, bottom, right, top).map(([x, y]) => at(x, y)));
        left = right;
      });
    });
  };
};

const corners = (left: number, bottom: number, right: number, top: number) =>
  [
    [left, bottom],
    [right, bottom],
    [right, top],
    [left, top],
    [left, bottom],
  ] as const;
