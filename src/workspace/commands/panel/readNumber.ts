/** A decimal number with at most three decimals, null for any other text. Nothing typed is 0. */
export function readNumber(text: string): number | null {
  const value = Number(text);
  return /^[+-]?(0|[1-9]\d*)(\.\d{1,3})?$/.test(String(value)) ? value : null;
}
