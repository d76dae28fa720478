/** Reads text of unknown origin. Chinese programs of the old kind write it in a code of their own. */
export function textOf(content: Uint8Array = new Uint8Array()): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content);
  } catch {
    return new TextDecoder('gb18030').decode(content);
  }
}
