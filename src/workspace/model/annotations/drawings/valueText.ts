import { type TextBlock, typeset, typesetTolerance } from '../../../scene/text/typeset.ts';
import type { DrawingRecord } from '../DimensionParams.ts';

/** With at most three decimals. */
export const rounded = (value: number): string => String(Number(value.toFixed(3)));

const signed = (text: string) => (Number(text) > 0 ? `+${text}` : text);
const plusMinus = (text: string) => `±${Math.abs(Number(text))}`;

type Texts = readonly [main: string, upper: string, lower: string];

/** How a size is written with its deviations, by the service's number for the style. */
const styles: Partial<Record<number, (size: string, upper: string, lower: string, limits: Texts) => Texts>> =
  {
    1: (size, upper, lower) => [size, signed(upper), signed(lower)],
    2: (size, upper, lower) => [size, `(${signed(upper)}`, `${lower})`],
    3: (_size, _upper, _lower, limits) => limits,
    4: (size, upper) => [size, plusMinus(upper), ''],
    5: (size, upper) => [size, `(${plusMinus(upper)})`, ''],
  };

/** The size, then its deviations and whatever else follows. */
export function toleranceTexts(size: string, record: DrawingRecord): string[] {
  const { text = '', tolType = 0, tolPrecision = 3, systemValue = 0 } = record;
  if (text === '') return [size];
  const [upper = '', lower = '', ...others] = text.split(/\r\n|\r|\n/);
  const limit = (deviation: string) => {
    const value = systemValue + (Number(deviation) || 0);
    return tolPrecision === 0 ? String(Math.trunc(value)) : value.toFixed(tolPrecision);
  };
  const limits: Texts = ['', limit(upper), limit(lower)];
  return [...(styles[tolType]?.(size, upper, lower, limits) ?? [size, '', '']), ...others];
}

/** A size that a variable drives stands in angle brackets. */
export function valueText(size: string, record: DrawingRecord): TextBlock {
  const main = record.isVariable ? `<${size}>` : size;
  const texts = toleranceTexts(main, record);
  return texts.some((text, i) => i > 0 && text)
    ? typesetTolerance(texts, { fontSize: record.fontSize || undefined })
    : typeset(main);
}
