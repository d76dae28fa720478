import type { WebSocket } from 'ws';
import { build } from './frames.ts';

/** One open workspace of one user. */
export class Session {
  readonly id: string;
  readonly name: string;
  projectId = '';
  documentId = '';
  dataMode: 0 | 1 = 1;
  readonly socket: WebSocket;
  /** Ids of subscriptions by their destination. */
  readonly topics = new Map<string, string>();
  private sent = 0;

  constructor(id: string, name: string, socket: WebSocket) {
    this.id = id;
    this.name = name;
    this.socket = socket;
  }

  /** Sends nothing to a session that doesn't listen there. */
  tell(destination: string, body: unknown, headers: Record<string, string> = {}): void {
    const subscription = this.topics.get(destination);
    if (!subscription) return;
    this.sent += 1;
    const content = typeof body === 'string' || body instanceof Uint8Array ? body : JSON.stringify(body);
    const marks = { subscription, destination, 'message-id': String(this.sent) };
    this.socket.send(build('MESSAGE', { ...headers, ...marks }, content));
  }
}
