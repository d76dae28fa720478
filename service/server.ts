// The local service's HTTP side: a table of paths, sessions by cookie, and faults that a test asks for.
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import type { Keeper } from './data.ts';
import { NotKept } from './keeping/disk.ts';

export type Call = {
  request: Request;
  /** The parts of the path that its pattern names with ":". */
  params: Record<string, string>;
  query: URLSearchParams;
  /** The session cookie's value; a path that signs somebody in sets it through `signIn`. */
  session: string;
  signIn(session: string): void;
};
type Handler = (call: Call) => unknown;

type Fault = {
  /** Strikes every request whose address contains this text. */
  path: string;
  /** Milliseconds before the answer. The kernel answers in order, so what it is asked later waits too. */
  delay?: number;
  /** Answers this instead of the real reply. */
  reply?: unknown;
  /** Breaks the connection without an answer. */
  cut?: boolean;
  /** The workspace hub does what it is asked, but its answer is lost. */
  lost?: boolean;
  /** How many requests it strikes; all of them when left out. */
  times?: number;
};

/** The texts of a multipart body. */
export async function fieldsOf({ request }: Call): Promise<Partial<Record<string, string>>> {
  return Object.fromEntries(await request.formData()) as Record<string, string>;
}

type Next = (request: IncomingMessage, response: ServerResponse) => void;

/** A handler returns this to let the app answer the request. Cookies that the handler has set are sent along. */
export const serveApp = Symbol('serve the app');

export const ok = (data: unknown = null) => ({ code: 200, message: '操作成功', data });
export const refuse = (code: number, message: string, data: unknown = null) => ({ code, message, data });

export class LocalServer {
  readonly http: Server = createServer((request, response) => {
    this.answer(request, response).catch(error => {
      console.error(`${request.method} ${request.url}`, error);
      if (!response.headersSent) response.writeHead(400);
      response.end();
    });
  });
  faults: Fault[] = [];
  private readonly keeper: Keeper;
  /** Every request as "POST /prod/account/login", for tests that count. */
  readonly log: string[] = [];
  /** Answers the requests that are not for the service, such as those for the app's own files. */
  next: Next = (_, response) => response.writeHead(404).end();
  private readonly paths: { method: string; pattern: RegExp; handler: Handler }[] = [];

  constructor(keeper: Keeper) {
    this.keeper = keeper;
  }

  /** `on('GET /prod/project/:id', call => ...)`: a plain value goes out as JSON, a `Response` as it is. */
  on(path: string, handler: Handler): void {
    const [method = 'GET', pattern = ''] = path.split(' ');
    const source = pattern.replace(/:(\w+)/g, '(?<$1>[^/]*)');
    this.paths.push({ method, pattern: new RegExp(`^${source}$`), handler });
  }

  async listen(port = 0): Promise<string> {
    await new Promise<void>((resolve, reject) => {
      this.http.once('error', reject);
      this.http.listen(port, '127.0.0.1', resolve);
    });
    return `http://127.0.0.1:${(this.http.address() as AddressInfo).port}`;
  }

  async close(): Promise<void> {
    this.http.closeAllConnections();
    await new Promise(resolve => this.http.close(resolve));
  }

  private async answer(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(incoming.url ?? '/', `http://${incoming.headers.host}`);
    const found = this.find(incoming.method ?? 'GET', url.pathname);
    if (!found) return this.next(incoming, response);
    this.log.push(`${incoming.method} ${url.pathname}`);
    const fault = this.strike(url.pathname);
    if (fault?.delay) await new Promise(resolve => setTimeout(resolve, fault.delay));
    if (fault?.cut) return void incoming.socket.destroy();
    // When the page was closed during the delay, the body of its request can't be read any more.
    if (incoming.destroyed) return;
    const cookies: string[] = [];
    const call = { ...found, query: url.searchParams, ...webRequest(incoming, url, cookies) };
    try {
      const { losses } = this.keeper;
      const reply = fault && 'reply' in fault ? fault.reply : await found.handler(call);
      this.keeper.keep(losses);
      if (reply === serveApp) {
        if (cookies.length) response.setHeader('Set-Cookie', cookies);
        return this.next(incoming, response);
      }
      await send(reply instanceof Response ? reply : Response.json(reply ?? null), cookies, response);
    } catch (error) {
      console.error(`${incoming.method} ${url.pathname}`, error);
      const refusal = error instanceof NotKept ? refuse(507, error.message) : refuse(500, '服务异常');
      await send(Response.json(refusal, { status: refusal.code }), [], response);
    }
  }

  private find(method: string, pathname: string) {
    for (const { method: own, pattern, handler } of this.paths) {
      const match = own === method && pattern.exec(pathname);
      if (match) return { handler, params: decoded(match.groups ?? {}) };
    }
  }

  /** The fault that a test asked for at this address, if any. */
  strike(pathname: string): Fault | undefined {
    const fault = this.faults.find(
      ({ path, times = Number.POSITIVE_INFINITY }) => times > 0 && pathname.includes(path),
    );
    if (fault?.times) fault.times -= 1;
    return fault;
  }
}

const decoded = (groups: Record<string, string>) =>
  Object.fromEntries(Object.entries(groups).map(([name, value]) => [name, decodeURIComponent(value)]));

function webRequest(incoming: IncomingMessage, url: URL, cookies: string[]) {
  const hasBody = incoming.method !== 'GET' && incoming.method !== 'HEAD';
  const request = new Request(url, {
    method: incoming.method,
    headers: incoming.headers as Record<string, string>,
    ...(hasBody && { body: Readable.toWeb(incoming) as ReadableStream, duplex: 'half' }),
  } as RequestInit);
  const session = /(?:^|; )session=([^;]*)/.exec(incoming.headers.cookie ?? '')?.[1] ?? '';
  // As the real service sets it: pages can't read it, and pages of other sites can't have it sent.
  const signIn = (value: string) => cookies.push(`session=${value}; Path=/; HttpOnly; SameSite=Lax`);
  return { request, session, signIn };
}

async function send(reply: Response, cookies: string[], response: ServerResponse): Promise<void> {
  response.writeHead(reply.status, { ...Object.fromEntries(reply.headers), 'Set-Cookie': cookies });
  response.end(Buffer.from(await reply.arrayBuffer()));
}
