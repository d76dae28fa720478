// The form of a table of pictures, and the pens that give all of them one look: round strokes on a grid of 24.

export interface Picture {
  /** The whole `<svg>`. */
  svg: string;
  /** Pixels of the file; height is the same where it is left out. A path that ends in .svg needs neither. */
  width?: number;
  height?: number;
}

/** Pictures by their path under public/images/: the ending (png, jpg or svg) decides what is written. A text, as
 * of a 3D model, is written as it stands. */
export type Pictures = Record<string, Picture | string>;

export const svg = (content: string, box = '0 0 24 24') =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box}">${content}</svg>`;

/** Lines drawn with a round pen. `d` is the data of one path, or several elements of their own. */
export const stroke = (d: string, colour = '#15325c', width = 1.75) =>
  `<g fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round">` +
  `${d.startsWith('<') ? d : `<path d="${d}"/>`}</g>`;

/** An icon for buttons and lists: sharp at every pixel ratio, so it stays an SVG. */
export const icon = (d: string, colour?: string): Picture => ({ svg: svg(stroke(d, colour)) });
