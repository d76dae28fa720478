import { eventBus } from './eventBus.ts';
import { insist } from './insist.ts';
import { get, post, type ReplyType } from './request.ts';
import { userSession } from './userSession.ts';

/** What most endpoints answer. The code 200 is success; with any other, `message` is for the user. */
export type ApiReply<Data = unknown> = { code: number; message: string; data: Data };

/** The service understood the request and refused it, mostly with a text for the user. */
export class Refusal extends Error {}

/** A service in trouble refuses whatever it is asked. Like silence, this says nothing about what was asked for. */
export class Trouble extends Refusal {}

/** What the request is about has gone, or isn't as the user saw it. */
export class Outdated extends Refusal {}

/** The user has no right to what he asked for, or has it no longer. */
export class Denied extends Refusal {}

/** A change was asked for and no answer came. It may have been made. */
export class OutcomeUnknown extends Trouble {}

/** The user has signed out since he asked. The answer is none of the next user's business. */
export class SessionEnded extends Error {}

/** Whether a request has failed because the service has answered no. Otherwise it can be asked again. */
export const isAnswer = (error: unknown): boolean => error instanceof Refusal && !(error instanceof Trouble);

/** Whether what the request is about is there no longer, or not for this user. */
export const isGone = (error: unknown): boolean => error instanceof Outdated || error instanceof Denied;

function refusalOf({ code, message }: Partial<ApiReply>, usual = ''): Refusal {
  const words = message || usual;
  // Gateways answer without a code.
  if (!(Number(code) < 500)) return new Trouble(words);
  if (code === 403) return new Denied(words);
  return code === 404 || code === 409 ? new Outdated(words) : new Refusal(words);
}

/** All lists read themselves anew then, so that nobody makes a change twice. */
export function loseOutcome(): OutcomeUnknown {
  eventBus.emit('loadAnew');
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
  const answer = await reply;
  if (answer.code !== 200) throw refusalOf(answer, usual);
  return answer.data;
}

/** The same for endpoints that don't always answer a success with a code. */
export const acceptedBare = async <Data>(reply: Bare<Data> | Promise<Bare<Data>>) =>
  accepted<Data | undefined>({ code: 200, message: '', data: undefined, ...(await reply) });
type Bare<Data> = Partial<ApiReply<Data>> | null;

/** Whether the service says yes. Fails when it says neither yes nor no. */
export async function isAccepted(reply: Promise<ApiReply>): Promise<boolean> {
  try {
    await accepted(reply);
    return true;
  } catch (error) {
    if (isAnswer(error)) return false;
    throw error;
  }
}

/** Some endpoints answer a bare list. A refusal comes as an envelope in its place: that is a failure, not an empty list. */
export function expectList<Item>(reply: unknown): Item[] {
  if (Array.isArray(reply)) return reply;
  throw refusalOf((reply ?? {}) as Partial<ApiReply>, '加载失败，请稍后再试！');
}

/** The same for endpoints that answer a bare record. */
export function expectRecord<Item>(reply: Item): Item {
  if (isRefusal(reply)) throw refusalOf(reply as Partial<ApiReply>);
  return reply;
}

const longPatience = 300_000;

/**
 * Gives a change minutes, because one that nobody waits for is made all the same. Call it right before the change is sent:
 * what fails earlier hasn't gone out.
 */
export async function awaitChange<Answer>(send: (patience: number) => Promise<Answer>): Promise<Answer> {
  const isCurrent = userSession.watch();
  const couldGoOut = navigator.onLine !== false;
  try {
    return await send(longPatience);
  } catch (error) {
    console.warn('change', error);
    throw couldGoOut && isCurrent() ? loseOutcome() : error;
  }
}

/** Says whether a refused request is worth repeating, because the session had lapsed and lives again. */
type Revive = () => Promise<boolean>;
const unguarded = () => async () => false;
let noteSession: () => Revive = unguarded;
let ownSession = async () => {};

/**
 * While somebody is signed in, each request waits for `own`. Then `note` is called, and its result if the request is
 * refused.
 */
export function guardSession(note: () => Revive = unguarded, own = async () => {}): void {
  noteSession = note;
  ownSession = own;
}

/**
 * Sends a request again that was refused because the session had lapsed. Fails when the user signs out meanwhile, and sends
 * nothing more then: it would reach the next user's account.
 */
export function guarded<Reply>(send: () => Promise<Reply>): Promise<Reply> {
  const isCurrent = userSession.watch();
  const checkUser = () => {
    if (!isCurrent()) throw new SessionEnded('the session has ended');
  };
  const sendOwn = () => {
    checkUser();
    return send();
  };
  return sendAlive(sendOwn).finally(checkUser);
}

async function sendAlive<Reply>(send: () => Promise<Reply>): Promise<Reply> {
  await ownSession();
  const revive = noteSession();
  const reply = await send();
  if (!isRefusal(reply) || !(await revive())) return reply;
  await ownSession();
  return send();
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
    // The later questions may go out half a minute after the first.
    return guarded(() => insist(manner => ownSession().then(() => get<Reply>(url, manner))));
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
    return guarded(() =>
      awaitChange(patience => post<Reply>(url, body, body instanceof FormData, { patience })),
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
