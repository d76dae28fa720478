// The heads of dimension lines and leaders. Their tip is at the origin, and they reach upwards.
export type Corner = readonly [x: number, y: number];

export interface ArrowHead {
  /** Triangles, three corners each. */
  filled?: readonly Corner[];
  /** Around the triangles. */
  rim?: readonly Corner[];
  line?: readonly Corner[];
}

const corners = (text: string) =>
  text.split('  ').map(pair => pair.split(' ').map(Number) as never as Corner);
const filled = (text: string, outline = text): ArrowHead => ({
  filled: corners(text),
  rim: corners(`${outline}  ${outline.split('  ')[0]}`),
});
const line = (text: string): ArrowHead => ({ line: corners(text) });

const circle = Array.from({ length: 25 }, (_, i): Corner => {
  const angle = (i * Math.PI) / 12;
  return [2 * Math.cos(angle), 2 * Math.sin(angle)];
});
const disc = circle.flatMap((corner, i): Corner[] => [[0, 0], circle[i - 1] ?? corner, corner]);

/** By the service's numbers, from 1 on. */
const heads: readonly ArrowHead[] = [
  filled('0 0  2 5  -2 5'),
  {},
  line('2 8  0 0  -2 8'),
  line('2 8  0 0  -2 8  2 8'),
  line('2 8  0 0  -2 8  2 8'),
  line('-4 -4  4 4'),
  { line: circle },
  { filled: disc, rim: circle },
  { line: circle },
  { line: [...circle, ...corners('-2 0  0 0  0 2  0 -2')] },
  line('0 0  -2 0  0 4  2 0  0 0'),
  filled('-2 0  0 4  2 0'),
  line('4 0  -4 0  0 0  0 4  0 -4'),
  line('2 2  -2 -2  0 0  2 -2  -2 2'),
  filled('0 0  -2 4  2 4  0 4  -2 8  2 8', '0 0  -2 4  0 4  -2 8  2 8  0 4  2 4'),
  filled('-8 0  8 0  8 4  -8 0  8 4  -8 4', '-8 0  8 0  8 4  -8 4'),
];

/** A number that nobody knows gets the plain head. */
export const arrowHead = (kind: number): ArrowHead => heads[kind - 1] ?? (heads[0] as ArrowHead);

export const ArrowKind = { Disc: 8, OpenTriangle: 11, SolidTriangle: 12, SolidRectangle: 16 } as const;
