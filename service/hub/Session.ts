import type { WebSocket } from 'ws';
import type { visitorOf } from '../access.ts';
import type { PlainMessage } from '../model/messages/records.ts';
import { type DataMode, writeMessage } from '../model/messages/writer.ts';
import type { Right, Share, User } from '../records.ts';
import { build } from './frames.ts';

/** The code of a closed socket whose reason is for the user. */
const notAllowed = 1008;

/** In bytes. Even a slow line carries them in a second or two. */
const piece = 16_000;

/** A workspace that a user has open. */
export class Session {
  readonly id: string;
  readonly visitor: ReturnType<typeof visitorOf> & { user: User };
  projectId = '';
  /** What was shared with whom when he came. His client asks for his rights at the same time. */
  readonly shares: Share[];
  /** What the user could do in the project then. */
  rights: readonly Right[] = [];
  documentId = '';
  documentName = '';
  dataMode: DataMode = 1;
  readonly socket: WebSocket;
  readonly closed: Promise<unknown>;
  /** How long its client's last sign of life was on its way, in milliseconds. */
  lag = 0;
  /** Ids of subscriptions by their destination. */
  readonly topics = new Map<string, string>();
  private sent = 0;
  /** Answers on this topic are lost. */
  silentTopic = '';
  /** Requests to the kernel wait for it: the first ones until the user's dead sessions have ended. */
  turn: Promise<unknown> = Promise.resolve();

  constructor(id: string, visitor: Session['visitor'], socket: WebSocket, shares: Share[]) {
    this.id = id;
    this.visitor = visitor;
    this.shares = shares;
    this.socket = socket;
    this.closed = new Promise(resolve => socket.once('close', resolve));
  }

  get user(): User {
    return this.visitor.user;
  }

  /** Nothing that he still sends is done. His client comes back and finds what he still may do. */
  sendAway(reason: string): void {
    this.socket.removeAllListeners('message');
    this.socket.close(notAllowed, reason);
  }

  /** Sends nothing to a session that doesn't listen there. */
  tell(destination: string, body: unknown, headers: Record<string, string> = {}): void {
    const subscription = this.topics.get(destination);
    if (!subscription || destination === this.silentTopic) return;
    this.sent += 1;
    const content = typeof body === 'string' || body instanceof Uint8Array ? body : JSON.stringify(body);
    const marks = { subscription, destination, 'message-id': String(this.sent) };
    this.send(build('MESSAGE', { ...headers, ...marks }, content));
  }

  /**
   * A client answers a ping when it has received all that was sent before. So one stands between the pieces of a long
   * message: while a slow line is taking a large model, the answers show that it lives.
   */
  private send(message: Buffer): void {
    for (let start = 0; start < message.length; start += piece) {
      if (start > 0) this.ping();
      const end = start + piece;
      this.socket.send(message.subarray(start, end), { fin: end >= message.length });
    }
  }

  /** The answer brings the time back. */
  ping(): void {
    this.socket.ping(String(Date.now()));
  }

  /** A message of the kernel, in the form that this session has asked for. */
  show(destination: string, message: PlainMessage, headers?: Record<string, string>): void {
    if (this.topics.has(destination)) this.tell(destination, writeMessage(message, this.dataMode), headers);
  }
}
