import { baseURL } from './settings.ts';

/** What most endpoints answer: 200 is success, else `message` is for the user. */
export type ApiReply<Data = unknown> = { code: number; message: string; data: Data };

type ReplyType = 'json' | 'text';

async function request<Reply>(url: string, options: RequestInit, replyType: ReplyType): Promise<Reply> {
  const address = url.startsWith('/') ? baseURL + url : url;
  const reply = await fetch(address, { credentials: 'include', ...options });
  // The HTTP status says nothing here: refusals come as an envelope with their own code.
  return (replyType === 'text' ? reply.text() : reply.json()) as Promise<Reply>;
}

export const httpClient = {
  get<Reply = ApiReply>(url: string, replyType: ReplyType = 'json'): Promise<Reply> {
    return request(url, { headers: { Accept: 'application/json' } }, replyType);
  },

  post<Reply = ApiReply>(
    url: string,
    body?: unknown,
    multipart = false,
    replyType: ReplyType = 'json',
  ): Promise<Reply> {
    const headers: Record<string, string> = { 'User-Agent': navigator.userAgent };
    // The boundary of a multipart body is known only to the HTTP layer, which writes that header itself.
    if (!multipart) headers['Content-Type'] = 'application/json';
    const options = { method: 'POST', headers, body: multipart ? (body as FormData) : JSON.stringify(body) };
    return request(url, options, replyType);
  },
};

/** The body of a multipart request: a list becomes one field repeated. */
export function formOf(
  fields: Record<string, string | number | boolean | Blob | readonly string[]>,
): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields))
    for (const item of Array.isArray(value) ? value : [value])
      form.append(name, item instanceof Blob ? item : String(item));
  return form;
}
