// The way to the modelling kernel and back. Replies carry no mark of what they answer. So on each road one request is out
// at a time, and its reply can only be the next one that comes there.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { type KernelCommand, KernelCommands } from './KernelCommand.ts';
import { readMessage } from './readMessage.ts';
import type { StompClient } from './StompClient.ts';

/**
 * After so many milliseconds of silence the queue asks whether the kernel is still there. A change of the document may
 * well take longer.
 */
const roads = {
  /** The result goes to this user alone. */
  own: { destination: '/executeCommands', topic: '/user/commandResult', patience: 8000 },
  /** The result goes to co-editors too. */
  shared: {
    destination: '/executeCommandsAndBroadcast',
    topic: '/user/commandResultBroadcast',
    patience: 30_000,
  },
  /** For weighing, and for asking whether the kernel is still there. */
  query: { destination: '/queryCommands', topic: '/user/queryCommandResult', patience: 8000 },
} as const;

type Road = keyof typeof roads;

export interface Request {
  /** Asked when its turn comes, and may differ until then. */
  readonly road: Road;
  readonly headers: { projectId: string; mvId: string; documentId: string };
  readonly commands: readonly KernelCommand[];
  /** Sends each command by itself, because of a list the kernel answers only the last question. */
  readonly isEach?: boolean;
  /** It is sent even when whoever asked has gone, and a lost reply leaves the model uncertain. */
  readonly isChange?: boolean;
  /** The user doesn't wait for it, so everything else is sent first. */
  readonly isAside?: boolean;
  /** The road that it has taken, once it is sent. */
  sentOn?: Road;
  isWanted(): boolean;
  /**
   * Called once: with the replies, or with nothing when one is lost or nobody wants them. After that a change may still
   * get its reply.
   */
  answer(replies?: readonly Message[]): void;
}

/** The requests that had no reply when the kernel was asked whether it is still there. */
type Knock = readonly Sent[];

type Progress =
  | 'asked'
  /** The kernel was asked whether it is still there. */
  | 'late'
  /** The kernel has already answered a later question. */
  | 'passed'
  /**
   * The reply to a change that never came. Nobody knows what the change has done, so nothing more is asked until the
   * document is loaded anew.
   */
  | 'lost';

interface Sent extends Pick<Request, 'road' | 'headers'> {
  /** Undefined once the version has been left. */
  request?: Request | undefined;
  /** The knocks without an answer at the time when it was sent. */
  readonly knocks: readonly Knock[];
  readonly replies: Message[];
  /** How many replies are still to come. */
  missing: number;
  watch?: ReturnType<typeof setTimeout>;
  progress: Progress;
}

/**
 * Each wait is twice as long as the one before, up to this. A kernel may compute for many minutes, and the user can leave
 * or load anew whenever he wants.
 */
const longestWait = 60_000;
/** For what was asked about a version that the user has left. It holds up the others no longer than a first and a second wait. */
const patienceElsewhere = 5000;
/** A reply that was sent first may still arrive shortly after the next one. */
const grace = 1000;

export class KernelQueue {
  private client?: StompClient | undefined;
  private waiting: Request[] = [];
  /** In the order in which they were sent: the kernel answers in that order. */
  private out: Sent[] = [];
  /** Knocks that the kernel hasn't answered. */
  private knocks: readonly Knock[] = [];

  ask(request: Request): void {
    if (this.out.some(({ progress }) => progress === 'lost')) {
      request.answer();
      return;
    }
    this.waiting.push(request);
    this.sendNext();
  }

  /** To be called once for each connection. Earlier requests wait for it, because their replies would reach nobody. */
  connect(client: StompClient, sessionId: string): void {
    if (this.client) return;
    this.client = client;
    const listen = (road: Road) => client.subscribe(roads[road].topic, body => this.receive(road, body));
    listen('own');
    listen('shared');
    // The service confirms each saved change, and nobody waits for it.
    client.subscribe(`/onSaveMicroversion/${sessionId}`, () => {});
    listen('query');
    this.sendNext();
  }

  /** Nobody waits for answers about this version any more. What the user has changed in it is still sent. */
  leaveVersion(): void {
    const waiting = this.waiting.splice(0);
    if (this.client) for (const request of waiting) if (request.isChange) this.send(request);
    for (const sent of this.out) {
      sent.request = undefined;
      sent.progress = sent.progress === 'lost' || sent.progress === 'passed' ? 'passed' : 'asked';
      this.watch(sent, patienceElsewhere);
    }
  }

  /** The connection has ended, so no more replies will come. */
  close(): void {
    const unanswered = [...this.out.flatMap(({ request }) => request ?? []), ...this.waiting];
    for (const { watch } of this.out) clearTimeout(watch);
    this.client = undefined;
    this.out = [];
    this.knocks = [];
    this.waiting = [];
    for (const request of unanswered) request.answer();
  }

  /** One after the other, so that no change overtakes what was asked before it, nor another change on another road. */
  private sendNext(): void {
    while (this.client) {
      const unwanted = this.waiting.filter(request => !request.isChange && !request.isWanted());
      this.waiting = this.waiting.filter(request => !unwanted.includes(request));
      for (const request of unwanted) request.answer();
      const next = this.waiting.find(({ isAside }) => !isAside) ?? this.waiting[0];
      if (!next) return;
      const holdsUp = ({ road, request }: Sent) => road === next.road || (next.isChange && request?.isChange);
      if (this.out.some(holdsUp)) return;
      this.waiting = this.waiting.filter(request => request !== next);
      this.send(next);
    }
  }

  private send(request: Request): void {
    const { road, headers, commands, isEach } = request;
    const lists = isEach ? commands.map(command => [command]) : [commands];
    const { knocks } = this;
    const missing = lists.length;
    const sent: Sent = { road, headers, request, knocks, missing, replies: [], progress: 'asked' };
    this.out.push(sent);
    request.sentOn = road;
    const { destination, patience } = roads[road];
    for (const list of lists) this.client?.send(destination, headers, JSON.stringify(list));
    this.watch(sent, patience);
  }

  private async receive(road: Road, body: Uint8Array<ArrayBuffer>): Promise<void> {
    const { client } = this;
    let reply: Message | undefined;
    try {
      reply = await readMessage(body, () => client === this.client);
    } catch (error) {
      console.error('a reply that cannot be read', error);
    }
    if (client !== this.client) return;
    const [knock] = this.knocks;
    if (knock && road === 'query' && !holdsMass(reply)) {
      this.forget([knock]);
      this.pass(knock);
      return;
    }
    const answered = this.out.find(sent => sent.road === road);
    if (!answered) return;
    answered.missing -= 1;
    if (reply) answered.replies.push(reply);
    if (answered.missing > 0) return;
    const { documentId } = answered.headers;
    const before = this.out.slice(0, this.out.indexOf(answered));
    this.pass(before.filter(({ headers }) => headers.documentId === documentId));
    setTimeout(() => this.forget(answered.knocks), grace);
    this.remove(answered);
    const { request, replies } = answered;
    if (reply) request?.answer(replies);
    else request?.answer();
    this.sendNext();
  }

  /** The kernel has answered something that was asked after these. */
  private pass(passed: readonly Sent[]): void {
    for (const sent of passed) {
      if (sent.progress === 'lost') continue;
      if (sent.progress === 'late' && this.out.includes(sent)) this.watch(sent, grace);
      sent.progress = 'passed';
    }
  }

  /** Silence may mean that the kernel is slow. A reply is lost only when the kernel has answered a later question. */
  private watch(sent: Sent, wait: number): void {
    clearTimeout(sent.watch);
    sent.watch = setTimeout(() => {
      if (sent.progress === 'passed' || (sent.progress === 'late' && !sent.request)) return this.lose(sent);
      sent.progress = 'late';
      this.knock(sent);
      this.watch(sent, Math.min(wait * 2, longestWait));
    }, wait);
  }

  /**
   * Asks the kernel something small. The question never waits for its turn, and its answer can't be mistaken for a
   * weight.
   */
  private knock({ headers }: Sent): void {
    const before = this.out.filter(sent => sent.headers.documentId === headers.documentId);
    this.knocks = [...this.knocks, before];
    this.client?.send(roads.query.destination, headers, JSON.stringify([KernelCommands.getMeasureInfo([])]));
  }

  private lose(sent: Sent): void {
    const { request } = sent;
    if (request?.isChange) {
      // It stays in the list: if its reply comes after all, no other question gets it.
      sent.progress = 'lost';
      for (const other of [request, ...this.waiting.splice(0)]) other.answer();
      return;
    }
    this.remove(sent);
    request?.answer();
    this.sendNext();
  }

  private remove(sent: Sent): void {
    clearTimeout(sent.watch);
    this.out = this.out.filter(other => other !== sent);
  }

  private forget(knocks: readonly Knock[]): void {
    this.knocks = this.knocks.filter(knock => !knocks.includes(knock));
  }
}

const holdsMass = (reply: Message | undefined) =>
  Boolean(ModelDataReader.getData<'MassPropertyData'>(reply)?.BaryCenter);
