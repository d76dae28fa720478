/**
 * Reads text of unknown origin. Older programs write it in a code of their own: Chinese ones with two bytes for a letter, Western
 * ones with a single byte, mostly among plain letters.
 */
export function textOf(content: Uint8Array = new Uint8Array()): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content);
  } catch {
    const special =
      Buffer.from(content)
        .toString('latin1')
        .match(/[\x80-\xff]+/g) ?? [];
    const isWestern = special.filter(({ length }) => length === 1).length > special.length / 2;
    return new TextDecoder(isWestern ? 'windows-1252' : 'gb18030').decode(content);
  }
}
