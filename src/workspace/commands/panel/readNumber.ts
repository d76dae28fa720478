const signs: Readonly<Record<string, string>> = { '。': '.', '×': '*', '÷': '/' };

/** Chinese keyboards may write "１２。５×２" for 12.5*2. The names of variables stay, whatever they are made of. */
export const inHalfWidth = (text: string): string =>
  text.replace(/[^\s()+*/-]+/g, word => {
    const half = (sign: string) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0);
    const number = word.replace(/[！-～]/g, half).replace(/[。×÷]/g, sign => signs[sign] ?? sign);
    return /^[\d.()+*/-]+$/.test(number) ? number : word;
  });

/** A decimal number with at most three decimals, null for any other text. Nothing typed is 0. */
export function readNumber(text: string): number | null {
  const value = Number(inHalfWidth(text));
  return /^[+-]?(0|[1-9]\d*)(\.\d{1,3})?$/.test(String(value)) ? value : null;
}
