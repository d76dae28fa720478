// Lays letters out around the middle of a text. Lengths are in a label's own units, y points up.
import { type Font, type Glyph, glyphSheet } from './glyphSheet.ts';

export interface TextStyle extends Font {
  fontSize?: number;
  lineHeight?: number;
}

export interface Letter {
  glyph: Glyph;
  /** Where the line begins. */
  x: number;
  y: number;
  size: number;
}

export interface TextBlock {
  letters: readonly Letter[];
  width: number;
  height: number;
}

export const DEF_FONTSIZE = 16;
export const DEF_LINEHEIGHT = 1.15;
export const DEF_FONTFAMILY = 'sans-serif';

/** Deviations are smaller than their size by this factor. */
const small = 0.7;
/** Figures and capitals reach this high above the line. */
const capital = 0.72;

/** A line of letters from x = 0 on, its capitals centred on `middle`. */
function setLine(text: string, style: TextStyle, size: number, x: number, middle: number) {
  const letters: Letter[] = [];
  let end = x;
  for (const character of text) {
    const glyph = glyphSheet.glyph(character, style, size);
    letters.push({ glyph, x: end, y: middle - (capital * size) / 2, size });
    end += glyph.advance * size;
  }
  return { letters, end };
}

export function typeset(text: string, style: TextStyle = {}): TextBlock {
  const { fontSize = DEF_FONTSIZE, lineHeight = DEF_LINEHEIGHT } = style;
  const lines = text.split(/\r\n|\r|\n/);
  const step = fontSize * lineHeight;
  const set = lines.map((line, i) => setLine(line, style, fontSize, 0, ((lines.length - 1) / 2 - i) * step));
  return centred(set, lines.length * step);
}

/** A size with its deviations one above the other, or a single one on its line, and what follows them. */
export function typesetTolerance(texts: readonly string[], style: TextStyle = {}): TextBlock {
  const { fontSize = DEF_FONTSIZE, lineHeight = DEF_LINEHEIGHT } = style;
  const [main = '', upper = '', lower = '', ...others] = texts;
  const size = setLine(main, style, fontSize, 0, 0);
  const pair = lower !== '' && upper !== '';
  const above = pair ? (small * fontSize * lineHeight) / 2 : 0;
  const gap = main && (upper || lower) ? size.end + fontSize / 8 : size.end;
  const deviations = [upper, lower].map((text, i) =>
    setLine(text, style, pair ? small * fontSize : fontSize, gap, i ? -above : above),
  );
  const rest = others.filter(Boolean).map(text => ` ${text}`);
  const end = Math.max(...deviations.map(line => line.end));
  const after = setLine(rest.join(''), style, fontSize, end, 0);
  return centred([size, ...deviations, after], Math.max(fontSize * lineHeight, 4 * above));
}

function centred(lines: readonly ReturnType<typeof setLine>[], height: number): TextBlock {
  const width = Math.max(...lines.map(({ end }) => end));
  const letters = lines.flatMap(line => line.letters);
  for (const letter of letters) letter.x -= width / 2;
  return { letters, width, height };
}
