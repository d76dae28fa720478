/** Each Chinese character as older programs write it, in two bytes, and what else isn't plain. */
const special = /[\xa1-\xfe]{2}|[\x80-\xff]/g;
/** Small letters with accents follow each other, too, as in "größe". Few Chinese characters look like that. */
const western = /^(.|[\xdf-\xff]{2})$/;

const countIn = (text: string, letters: RegExp): number => text.match(letters)?.length ?? 0;

/** Reads text of unknown origin. Older programs write it in a code of their own. */
export function textOf(content: Uint8Array = new Uint8Array()): string {
  const text = new TextDecoder().decode(content);
  // Some programs cut a long name in the middle of a letter, or write only the name of their user in an older code. What is
  // older as a whole is mostly broken.
  const broken = countIn(text, /\ufffd/g);
  if (broken === 0 || 4 * broken < countIn(text, /[^\0-\x7f\ufffd]/g)) return text;
  const letters = Buffer.from(content).toString('latin1').match(special) ?? [];
  const isWestern = letters.filter(letter => western.test(letter)).length > letters.length / 2;
  return new TextDecoder(isWestern ? 'windows-1252' : 'gb18030').decode(content);
}

/** The text of a STEP file. Some programs break long lines in the middle of a name. */
export const stepTextOf = (content?: Uint8Array): string =>
  textOf(content).replace(/'[^']*'/g, words => words.replace(/[\r\n]+/g, ''));
