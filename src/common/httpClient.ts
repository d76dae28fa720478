import { isPhone } from '../platform/device.ts';
import { baseURL } from './settings.ts';
import { within } from './within.ts';

/** What most endpoints answer. The code 200 is success; with any other, `message` is for the user. */
export type ApiReply<Data = unknown> = { code: number; message: string; data: Data };

/** The service understood the request and refused it, mostly with a text for the user. */
export class Refusal extends Error {}

/**
 * What the service answers with success. A refusal becomes an error, which `attempt` tells the user: in the service's
 * own words, or as `usual` where it gives none.
 */
export async function accepted<Data>(
  reply: ApiReply<Data> | Promise<ApiReply<Data>>,
  usual = '',
): Promise<Data> {
  const { code, message, data } = await reply;
  if (code !== 200) throw new Refusal(message || usual);
  return data;
}

/** The same for endpoints that don't always answer a success with a code. */
export const acceptedBare = async <Data>(reply: Bare<Data> | Promise<Bare<Data>>) =>
  accepted<Data | undefined>({ code: 200, message: '', data: undefined, ...(await reply) });
type Bare<Data> = Partial<ApiReply<Data>> | null;

/** Some endpoints answer a bare list. A refusal comes as an envelope in its place: that is a failure, not an empty list. */
export function expectList<Item>(reply: unknown): Item[] {
  if (Array.isArray(reply)) return reply;
  const { message } = (reply ?? {}) as Partial<ApiReply>;
  throw new Refusal(message || '加载失败，请稍后再试！');
}

type ReplyType = 'json' | 'text';

/** A request without an answer fails after this time, so that whoever waits for it can go on. */
const patience = 30_000;
/** For requests that take the service minutes. */
const longPatience = 300_000;

function request<Reply>(
  url: string,
  options: RequestInit,
  replyType: ReplyType,
  stop = new AbortController(),
  wait = patience,
): Promise<Reply> {
  const address = url.startsWith('/') ? baseURL + url : url;
  const answer = fetch(address, { credentials: 'include', signal: stop.signal, ...options }).then(
    // The HTTP status says nothing here: refusals come as an envelope with their own code.
    reply => (replyType === 'text' ? reply.text() : reply.json()) as Promise<Reply>,
  );
  // A browser stops the request. A phone's own HTTP goes on, but nobody waits for the answer.
  return within(wait, answer, stop);
}

export const httpClient = {
  get<Reply = ApiReply>(url: string, replyType: ReplyType = 'json'): Promise<Reply> {
    return request(url, { headers: { Accept: 'application/json' } }, replyType);
  },

  post<Reply = ApiReply>(
    url: string,
    body?: unknown,
    multipart = body instanceof FormData,
    replyType: ReplyType = 'json',
    stop?: AbortController,
  ): Promise<Reply> {
    const headers: Record<string, string> = { 'User-Agent': navigator.userAgent };
    // The boundary of a multipart body is known only to the HTTP layer, which writes that header itself.
    if (!multipart) headers['Content-Type'] = 'application/json';
    const options = { method: 'POST', headers, body: multipart ? (body as FormData) : JSON.stringify(body) };
    return request(url, options, replyType, stop);
  },

  /** Asks for something that takes the service minutes. */
  postLong<Reply = unknown>(url: string, form: FormData): Promise<Reply> {
    const headers = { 'User-Agent': navigator.userAgent };
    return request(url, { method: 'POST', headers, body: form }, 'json', undefined, longPatience);
  },

  /** Sends files. `onProgress` hears which share has gone out, from 0 to 1, where the platform can tell. */
  upload(path: string, form: FormData, onProgress: (share: number) => void): Promise<UploadReply> {
    return tellsProgress ? uploadWatched(path, form, onProgress) : uploadBlind(path, form);
  },
};

type UploadReply = { status: number; body: string };

// On a phone all requests go through the phone's own HTTP, which reports no progress.
const tellsProgress = !isPhone && 'XMLHttpRequest' in globalThis;
/** In milliseconds. An upload that hasn't moved for so long has lost its connection. */
const uploadPatience = 60_000;

function uploadWatched(path: string, form: FormData, onProgress: (share: number) => void) {
  return new Promise<UploadReply>((resolve, reject) => {
    const request = new XMLHttpRequest();
    let watch: ReturnType<typeof setTimeout>;
    const moved = () => {
      clearTimeout(watch);
      watch = setTimeout(() => request.abort(), uploadPatience);
    };
    request.upload.onprogress = ({ loaded, total }) => {
      moved();
      onProgress(loaded / total);
    };
    request.onload = () => resolve({ status: request.status, body: request.responseText });
    request.onerror = () => reject(new Error('the upload broke off'));
    request.onabort = () => reject(new Error('the upload stood still'));
    request.onloadend = () => clearTimeout(watch);
    request.open('POST', baseURL + path);
    request.withCredentials = true;
    moved();
    request.send(form);
  });
}

async function uploadBlind(path: string, form: FormData): Promise<UploadReply> {
  const sent = fetch(baseURL + path, { method: 'POST', credentials: 'include', body: form });
  const reply = await within(10 * uploadPatience, sent);
  return { status: reply.status, body: await reply.text() };
}

/** The body of a multipart request. Each text of a list becomes a field of the list's name. */
export function formOf(
  fields: Record<string, string | number | boolean | Blob | readonly string[]>,
): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields))
    for (const item of Array.isArray(value) ? value : [value])
      form.append(name, item instanceof Blob ? item : String(item));
  return form;
}
