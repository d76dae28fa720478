// In the JSON form the numbers of a mesh can travel in a dictionary of the message, and its lists as tokens that name
// them. A token ends with its first character behind "P".
import type { EncodedNumbers, Numbers } from './node.ts';

export type TokenMap = Record<string, number>;

const lastOpenCode = 80;

let current: TokenMap | null | undefined = null;

export function setEncodeMap(map: TokenMap | null | undefined): void {
  current = map;
}

export function clearEncodeMap(): void {
  current = null;
}

/**
 * Gives back whatever isn't token text, as long as no dictionary is set. A mesh has to be decoded while its message is
 * applied: the next message brings another dictionary, or none.
 */
export function decode(input: EncodedNumbers): Numbers {
  if (!current) return input as Numbers;
  const text = typeof input === 'string' ? input : input?.[0];
  const numbers: number[] = [];
  if (typeof text !== 'string') return numbers;
  let start = 0;
  for (let at = 0; at < text.length; at += 1) {
    if (text.charCodeAt(at) <= lastOpenCode) continue;
    // An unknown token leaves its place empty, so that the following numbers keep theirs.
    numbers.push(current[text.slice(start, at + 1)] as number);
    start = at + 1;
  }
  return numbers;
}

/** The numbers of a mesh, whichever way they came: one message can hold some lists as tokens and others as they are. */
export function plainNumbers(encoded: EncodedNumbers): Numbers {
  return typeof encoded === 'string' || typeof encoded[0] === 'string'
    ? decode(encoded)
    : (encoded as Numbers);
}
