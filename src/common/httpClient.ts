import { eventBus } from './eventBus.ts';
import { insist } from './insist.ts';
import { get, post, type ReplyType } from './request.ts';

/** What most endpoints answer. The code 200 is success; with any other, `message` is for the user. */
export type ApiReply<Data = unknown> = { code: number; message: string; data: Data };

/** The service understood the request and refused it, mostly with a text for the user. */
export class Refusal extends Error {}

/** A change was asked for and no answer came. It may have been made. */
export class OutcomeUnknown extends Refusal {}

/** All lists read themselves anew then, so that nobody makes a change twice. */
export function loseOutcome(): OutcomeUnknown {
  eventBus.emit('outcomeUnknown');
  return new OutcomeUnknown('没有收到答复，操作可能已经完成，请先查看');
}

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

/** The same for endpoints that answer a bare record. */
export function expectRecord<Item>(reply: Item): Item {
  if (isRefusal(reply)) throw new Refusal((reply as Partial<ApiReply>).message);
  return reply;
}

const longPatience = 300_000;

/** Gives a change minutes, because one that nobody waits for is made all the same. */
export async function awaitChange<Answer>(send: (patience: number) => Promise<Answer>): Promise<Answer> {
  const couldGoOut = navigator.onLine !== false;
  try {
    return await send(longPatience);
  } catch (error) {
    console.warn('change', error);
    throw couldGoOut ? loseOutcome() : error;
  }
}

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

  /** For what a document is opened with, also right after sleep. */
  insist<Reply = ApiReply>(url: string): Promise<Reply> {
    return guarded(() => insist(manner => get<Reply>(url, manner)));
  },

  post<Reply = ApiReply>(
    url: string,
    body?: unknown,
    multipart = body instanceof FormData,
    replyType?: ReplyType,
  ): Promise<Reply> {
    return guarded(() => post(url, body, multipart, { replyType }));
  },

  /** Asks for something that changes what the service keeps. */
  change<Reply = ApiReply>(url: string, body: unknown): Promise<Reply> {
    return awaitChange(patience =>
      guarded(() => post<Reply>(url, body, body instanceof FormData, { patience })),
    );
  },
};

/** The body of a multipart request. Each text of a list becomes a field of the list's name. */
export function formOf(
  fields: Record<string, string | number | boolean | Blob | readonly string[]>,
): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields))
    for (const item of Array.isArray(value) ? value : [value])
      if (item instanceof File) form.append(name, item, plainName(item));
      else form.append(name, item instanceof Blob ? item : String(item));
  return form;
}

/**
 * Android's own HTTP cuts each letter of a file's name to one byte, which makes 上 a line feed and the request unreadable.
 * The ending stays; who needs the name sends it as a text.
 */
const plainName = ({ name }: File) => `file${/(\.\w+)*$/.exec(name)?.[0] ?? ''}`;
