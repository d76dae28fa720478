// STOMP frames as bytes. A model of 40 MB arrives as the body of one frame: it is handed on as a view, never copied.

export type StompFrame = {
  command: string;
  headers: Readonly<Record<string, string>>;
  body: Uint8Array<ArrayBuffer>;
};

const lineFeed = 10;
const carriageReturn = 13;
const escapes: Record<string, string> = { '\\': '\\\\', '\n': '\\n', '\r': '\\r', ':': '\\c' };
const plain = Object.fromEntries(Object.entries(escapes).map(([character, escaped]) => [escaped, character]));

export function writeFrame(
  command: string,
  headers: Readonly<Record<string, string>>,
  body = '',
): Uint8Array<ArrayBuffer> {
  // The first frame isn't escaped: escaping is agreed on only with the answer.
  const seal = (text: string) =>
    command === 'CONNECT' ? text : text.replace(/[\\\n\r:]/g, character => escapes[character] ?? character);
  const lines = Object.entries(headers).map(([name, value]) => `${seal(name)}:${seal(value)}\n`);
  return new TextEncoder().encode(`${command}\n${lines.join('')}\n${body}\0`);
}

/** Undefined for a heart-beat. */
export function readFrame(bytes: Uint8Array<ArrayBuffer>): StompFrame | undefined {
  let start = 0;
  while (bytes[start] === lineFeed || bytes[start] === carriageReturn) start += 1;
  if (start === bytes.length) return undefined;

  const end = findBlankLine(bytes, start);
  const head = new TextDecoder().decode(bytes.subarray(start, end));
  const [command = '', ...lines] = head.split(/\r?\n/).filter(Boolean);
  const open = (text: string) =>
    command === 'CONNECTED' ? text : text.replace(/\\[\\nrc]/g, escaped => plain[escaped] ?? escaped);
  const headers: Record<string, string> = {};
  for (const line of lines) {
    const colon = line.indexOf(':');
    const name = open(line.slice(0, colon));
    // Of a repeated header the first one counts.
    headers[name] ??= open(line.slice(colon + 1));
  }
  return { command, headers, body: bodyOf(bytes.subarray(end), headers['content-length']) };
}

/** Where the body begins: behind the first empty line. */
function findBlankLine(bytes: Uint8Array, start: number): number {
  let at = bytes.indexOf(lineFeed, start) + 1;
  while (at > 0) {
    if (bytes[at] === lineFeed) return at + 1;
    if (bytes[at] === carriageReturn && bytes[at + 1] === lineFeed) return at + 2;
    at = bytes.indexOf(lineFeed, at) + 1;
  }
  throw new Error('a STOMP frame without an end of its headers');
}

/** A binary body may contain NULs. It is as long as its header says. Without that header the last NUL ends the frame. */
function bodyOf(rest: Uint8Array<ArrayBuffer>, length: string | undefined): Uint8Array<ArrayBuffer> {
  const end = length === undefined ? rest.lastIndexOf(0) : Number(length);
  if (!(end >= 0 && end <= rest.length)) throw new Error('a STOMP frame that was cut');
  return rest.subarray(0, end);
}
