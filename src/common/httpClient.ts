import { isPhone } from '../platform/device.ts';
import { get, post, type ReplyType } from './request.ts';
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

/** For requests that take the service minutes. */
const longPatience = 300_000;

/** Says whether a refused request is worth repeating, because the session had lapsed and lives again. */
type Revive = () => Promise<boolean>;
const unguarded = () => async () => false;
let watchSession: () => Revive = unguarded;

/** While somebody is signed in, `watch` is called for each request that goes out, and its result for a refusal. */
export function guardSession(watch: () => Revive = unguarded): void {
  watchSession = watch;
}

async function guarded<Reply>(send: () => Promise<Reply>): Promise<Reply> {
  const revive = watchSession();
  const reply = await send();
  return isRefusal(reply) && (await revive()) ? send() : reply;
}

function isRefusal(reply: unknown): boolean {
  const { code } = (reply ?? {}) as { code?: unknown };
  return typeof code === 'number' && code !== 200;
}

export const httpClient = {
  get<Reply = ApiReply>(url: string, replyType?: ReplyType): Promise<Reply> {
    return guarded(() => get(url, { replyType }));
  },

  post<Reply = ApiReply>(
    url: string,
    body?: unknown,
    multipart = body instanceof FormData,
    replyType?: ReplyType,
  ): Promise<Reply> {
    return guarded(() => post(url, body, multipart, { replyType }));
  },

  /** Asks for something that takes the service minutes. */
  postLong<Reply = unknown>(url: string, form: FormData): Promise<Reply> {
    return guarded(() => post(url, form, true, { patience: longPatience }));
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
