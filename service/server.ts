// The local service's HTTP side: a table of paths, sessions by cookie, and faults that a test asks for.
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Keeper } from './data.ts';
import { NotKept } from './disk.ts';
import type { Right } from './records.ts';
import { BadRequest, Body } from './requestBody.ts';

/**
 * What a request needs: nothing, somebody who is signed in, or a right wherever something lies that it names. Only with
 * `inBin` that may also lie in the recycle bin.
 */
export type Need = 'none' | 'session' | Right | { inBin: Right };

export type Call = {
  request: Request;
  /** The parts of the path that its pattern names with ":". */
  params: Record<string, string>;
  query: URLSearchParams;
  body: Body;
  cookies: Cookies;
  setCookie(name: string, value: string): void;
};
type Cookies = ReadonlyMap<string, string>;
type Handler = (call: Call) => unknown;
/** Gives the refusal, if the request may not go on. */
type Guard = (need: Need, call: Call) => Promise<unknown>;

export type Fault = {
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
export async function fieldsOf({ body }: Call): Promise<Partial<Record<string, string>>> {
  return Object.fromEntries(await body.form()) as Record<string, string>;
}

export function cookiesOf({ headers }: IncomingMessage): Cookies {
  const texts = headers.cookie?.split('; ') ?? [];
  return new Map(texts.map(text => [text.slice(0, text.indexOf('=')), text.slice(text.indexOf('=') + 1)]));
}

/**
 * Another website can let its own name lead to this machine. A browser would then let its pages read what the service
 * answers.
 */
export const isOwnHost = ({ headers }: IncomingMessage): boolean =>
  /^(([\w-]+\.)*localhost|127\.0\.0\.1)(:\d+)?$/.test(headers.host ?? '');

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
  /** The paths that take files, each with the requests that are under way there. All others take only texts. */
  readonly uploads = new Map<string, Set<Call>>();
  private readonly keeper: Keeper;
  /** Every request as "POST /prod/account/login", for tests that count. */
  readonly log: string[] = [];
  /** Answers the requests that are not for the service, such as those for the app's own files. */
  next: Next = (_, response) => response.writeHead(404).end();
  /** Called after each request that may have changed something. */
  changed = () => {};
  /** Called when a file has come in or was refused, before its sender hears of it. */
  uploaded: (call: Call) => Promise<void> = async () => {};
  private readonly guard: Guard;
  readonly paths: { method: string; pattern: RegExp; need: Need; handler: Handler }[] = [];

  constructor(keeper: Keeper, guard: Guard) {
    this.keeper = keeper;
    this.guard = guard;
  }

  /** `on('GET /prod/project/:project', 'Read', ...)`: a plain value goes out as JSON, a `Response` as it is. */
  on(path: string, need: Need, handler: Handler): void {
    const [method = 'GET', pattern = ''] = path.split(' ');
    const source = pattern.replace(/:(\w+)/g, '(?<$1>[^/]*)');
    this.paths.push({ method, pattern: new RegExp(`^${source}$`), need, handler });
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
    if (!isOwnHost(incoming)) return void response.writeHead(403).end();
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
    const uploads = this.uploads.get(url.pathname);
    if (uploads) call.body.largest = Number.POSITIVE_INFINITY;
    uploads?.add(call);
    try {
      const { losses } = this.keeper;
      const answer = async () => {
        const reply =
          fault && 'reply' in fault
            ? fault.reply
            : ((await this.guard(found.need, call)) ?? (await found.handler(call)));
        this.keeper.keep(losses);
        return reply;
      };
      const reply = await answer().finally(() => uploads && this.uploaded(call));
      if (incoming.method !== 'GET') this.changed();
      if (reply === serveApp) {
        if (cookies.length) response.setHeader('Set-Cookie', cookies);
        return this.next(incoming, response);
      }
      await send(reply instanceof Response ? reply : Response.json(reply ?? null), cookies, response);
    } catch (error) {
      // The client has broken off.
      if (incoming.destroyed && !incoming.complete) return;
      const refusal = refusalFor(error);
      if (refusal.code >= 500) console.error(`${incoming.method} ${url.pathname}`, error);
      await send(Response.json(refusal, { status: refusal.code }), [], response);
    } finally {
      uploads?.delete(call);
      // The connection can't be used again before all of a request has come in, also of one that was refused unread.
      incoming.resume();
    }
  }

  private find(method: string, pathname: string) {
    for (const { method: own, pattern, ...path } of this.paths) {
      const match = own === method && pattern.exec(pathname);
      if (match) return { ...path, params: decoded(match.groups ?? {}) };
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
  const { method, headers } = incoming;
  // As the real service sets them: pages can't read them, and pages of other sites can't have them sent.
  const setCookie = (name: string, value: string) =>
    cookies.push(`${name}=${value}; Path=/; HttpOnly; SameSite=Lax`);
  return {
    request: new Request(url, { method, headers: headers as Record<string, string> } as RequestInit),
    body: new Body(incoming),
    cookies: cookiesOf(incoming),
    setCookie,
  };
}

function refusalFor(error: unknown) {
  if (error instanceof BadRequest) return refuse(error.code, error.message);
  return error instanceof NotKept ? refuse(507, error.message) : refuse(500, '服务异常');
}

async function send(reply: Response, cookies: string[], response: ServerResponse): Promise<void> {
  response.writeHead(reply.status, { ...Object.fromEntries(reply.headers), 'Set-Cookie': cookies });
  response.end(Buffer.from(await reply.arrayBuffer()));
}
