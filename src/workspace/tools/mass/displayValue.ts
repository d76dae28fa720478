const rounded = (value: number, precision: number) => Math.round(value * 10 ** precision) / 10 ** precision;

/** In its shortest form, on request in powers of ten: "1.5e+3". */
export function displayValue(value: number, precision: number, scienceNotation: boolean): string {
  const size = Math.abs(value);
  const exponent = scienceNotation && size > 0 ? Math.floor(Math.log(size) / Math.log(10)) : 0;
  if (exponent === 0) return String(rounded(value, precision));
  const mantissa = rounded(size * 10 ** -exponent, precision);
  return `${value < 0 ? '-' : ''}${mantissa}e${exponent > 0 ? '+' : ''}${exponent}`;
}
