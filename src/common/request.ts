// One request to the service, as it is. `httpClient` also cares for sessions that have lapsed.
import { baseURL } from '../settings.ts';
import { within } from './within.ts';

export type ReplyType = 'json' | 'text';

export type Manner = {
  replyType?: ReplyType;
  stop?: AbortController;
  /** In milliseconds. A request without an answer fails then, so that whoever waits for it can go on. */
  patience?: number;
};

function request<Reply>(url: string, options: RequestInit, manner: Manner): Promise<Reply> {
  const { replyType = 'json', stop = new AbortController(), patience = 30_000 } = manner;
  const address = url.startsWith('/') ? baseURL + url : url;
  const answer = fetch(address, { credentials: 'include', signal: stop.signal, ...options }).then(
    // The HTTP status says nothing here: refusals come as an envelope with their own code.
    reply => (replyType === 'text' ? reply.text() : reply.json()) as Promise<Reply>,
  );
  // A browser stops the request. A phone's own HTTP goes on, but nobody waits for the answer.
  return within(patience, answer, stop);
}

export function get<Reply>(url: string, manner: Manner = {}): Promise<Reply> {
  // For the sake of its cache, a browser holds a second request for the same address back until the first is answered.
  return request(url, { headers: { Accept: 'application/json' }, cache: 'no-store' }, manner);
}

export function post<Reply>(
  url: string,
  body: unknown,
  multipart: boolean,
  manner: Manner = {},
): Promise<Reply> {
  const headers: Record<string, string> = { 'User-Agent': navigator.userAgent };
  // The boundary of a multipart body is known only to the HTTP layer, which writes that header itself.
  if (!multipart) headers['Content-Type'] = 'application/json';
  const options = { method: 'POST', headers, body: multipart ? (body as FormData) : JSON.stringify(body) };
  return request(url, options, manner);
}
