import { DEF_FONTFAMILY, type TextStyle } from '../../../scene/text/typeset.ts';
import type { DrawingRecord } from '../DimensionParams.ts';

/** Only notes bring a font of their own. */
export function styleOf({ dimensionType, fontName, fontSize, isBold, isItalic }: DrawingRecord): TextStyle {
  if (dimensionType !== 'Label_std') return {};
  return {
    fontFamily: fontName || DEF_FONTFAMILY,
    fontSize: fontSize || undefined,
    fontWeight: isBold === 1 ? 'bold' : 'normal',
    fontStyle: isItalic === 1 ? 'italic' : 'normal',
  };
}

/** The service ends lines with round brackets too. */
export const linesOf = (text = ''): string[] =>
  text
    .split(/[\n()]+/)
    .filter(Boolean)
    .map(line => line.replace(/\r/g, ''));
