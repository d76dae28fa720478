import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ReplyQueue } from './ReplyQueue.ts';
import { readMessage } from './readMessage.ts';
import type { StompClient } from './StompClient.ts';

/** How long somebody waits for a reply that he can do without. */
const patience = 10_000;

/** What the modelling kernel is asked. Each kind of request has a topic of its own for its replies. */
export class KernelRequests {
  readonly command = new ReplyQueue<Message>();
  readonly broadcast = new ReplyQueue<Message>();
  readonly query = new ReplyQueue<Message>();
  readonly saved = new ReplyQueue<void>();
  private readonly queues = [this.command, this.broadcast, this.query, this.saved];

  private client?: StompClient | undefined;
  /** They wait until somebody can hear their replies. */
  private held: (() => void)[] = [];
  /** Counts the versions that were left. */
  private left = 0;

  /** `lost` is called when there is no reply for a while. */
  ask<Reply>(
    queue: ReplyQueue<Reply>,
    destination: string,
    headers: Record<string, string>,
    request: unknown,
    callback?: (reply: Reply) => void,
    lost?: () => void,
  ): void {
    const { left } = this;
    let waiting: ReturnType<typeof setTimeout> | undefined;
    const hear = (reply: Reply) => {
      clearTimeout(waiting);
      // An answer that comes when another version is shown would change that one.
      if (left === this.left) callback?.(reply);
    };
    const giveUp = () => {
      queue.forget(hear);
      lost?.();
    };
    const send = () => {
      queue.expect(hear);
      this.client?.send(destination, headers, JSON.stringify(request));
      if (lost) waiting = setTimeout(giveUp, patience);
    };
    if (this.client) send();
    else this.held.push(send);
  }

  /** Once on each connection. */
  subscribe(client: StompClient, sessionId: string): void {
    if (this.client) return;
    this.client = client;
    const hand = (queue: ReplyQueue<Message>, body: Uint8Array<ArrayBuffer>, changes: boolean) => {
      // Taken now: deciphering takes its time, and the next reply may be there before it ends.
      const callback = queue.take();
      readMessage(body, () => client.connected)
        .catch(error => {
          console.error('a reply that cannot be read', error);
          // The kernel may have changed the document: what is shown is no longer sure to be true.
          if (changes) eventBus.emit('showRefreshTip');
          return ModelDataReader.failedReply();
        })
        .then(message => message && callback?.(message))
        .catch(error => console.error('hub reply', error));
    };
    client.subscribe('/user/commandResult', body => hand(this.command, body, true));
    client.subscribe('/user/commandResultBroadcast', body => hand(this.broadcast, body, true));
    client.subscribe(`/onSaveMicroversion/${sessionId}`, () => this.saved.take()?.());
    client.subscribe('/user/queryCommandResult', body => hand(this.query, body, false));
    for (const send of this.held.splice(0)) send();
  }

  leaveVersion(): void {
    this.left += 1;
    this.held = [];
  }

  clear(): void {
    this.client = undefined;
    this.held = [];
    for (const queue of this.queues) queue.clear();
  }
}
