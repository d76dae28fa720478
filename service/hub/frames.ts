// The service's side of STOMP: text frames come in, bodies of any kind go out.

export type Frame = { command: string; headers: Record<string, string>; body: string };

const marks: Record<string, string> = { '\\n': '\n', '\\r': '\r', '\\c': ':', '\\\\': '\\' };
const clear = (text: string) => text.replace(/\\[nrc\\]/g, mark => marks[mark] ?? mark);

export function parse(data: Buffer): Frame | undefined {
  const [head = '', ...rest] = data.toString('utf8').split('\n\n');
  const [command = '', ...lines] = head.trim().split('\n');
  if (!command) return undefined;
  const headers = Object.fromEntries(
    lines.map(line => {
      const colon = line.indexOf(':');
      return [clear(line.slice(0, colon)), clear(line.slice(colon + 1))];
    }),
  );
  return { command, headers, body: rest.join('\n\n').replace(/\0\s*$/, '') };
}

export function build(
  command: string,
  headers: Record<string, string>,
  body: Uint8Array | string = '',
): Buffer {
  const bytes = Buffer.from(body as string);
  const all = { ...headers, 'content-length': String(bytes.length) };
  const lines = Object.entries(all).map(([name, value]) => `${name}:${value}\n`);
  return Buffer.concat([Buffer.from(`${command}\n${lines.join('')}\n`), bytes, Buffer.from([0])]);
}
