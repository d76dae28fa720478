// The look of all icons of features, mates and tools. Bodies are blue, surfaces green, what is taken away is red; orange
// is what the user sets: points, directions, the new edge.
import { type Picture, type Pictures, stroke, svg } from './picture.ts';

export const ink = '#15325c';
export const body = '#a9c8f5';
export const light = '#dce9fc';
export const sheet = '#a3dfc7';
export const cut = '#f6b3b5';
export const mark = '#e8890c';
export const danger = '#d9363e';

export const fill = (d: string, colour = body) => `<path d="${d}" fill="${colour}"/>`;
export const line = (d: string, colour = ink, width = 1.6) => stroke(d, colour, width);
export const bold = (d: string, colour = mark) => line(d, colour, 1.9);
export const dashed = (d: string, colour = ink) =>
  stroke(`<path d="${d}" stroke-dasharray="1.4 2.6"/>`, colour, 1.5);
/** A filled outline, and the edges inside it. */
export const shape = (outline: string, colour = body, edges = '') =>
  fill(outline, colour) + line(outline + edges);

type Point = readonly [x: number, y: number];
/** What the user picks. */
export const points = (...at: Point[]) =>
  at.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="2.1" fill="${mark}"/>`).join('');

export const ellipse = (x: number, y: number, rx: number, ry = rx) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0z`;
export const square = (x: number, y: number, side: number) => `M${x} ${y}h${side}v${side}h${-side}z`;

/** A block seen from above one of its edges; x and y are the middle of its top. */
export function block(x: number, y: number, half: number, height: number, colour = body): string {
  const q = half / 2;
  const side = `l${half} ${-q}l${half} ${q}v${height}l${-half} ${q}l${-half} ${-q}z`;
  return shape(
    `M${x - half} ${y}${side}`,
    colour,
    `M${x - half} ${y}l${half} ${q}l${half} ${-q}M${x} ${y + q}v${height}`,
  );
}

/** Drawn for 22 points, sharp on the finest screens. */
export const icon = (content: string): Picture => ({ svg: svg(content), width: 66 });

export const toolIcons = (icons: Readonly<Record<string, string>>): Pictures =>
  Object.fromEntries(
    Object.entries(icons).map(([name, content]) => [`icons-new/${name}.png`, icon(content)]),
  );
