import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ReplyQueue } from './ReplyQueue.ts';
import { readMessage } from './readMessage.ts';
import type { StompClient } from './StompClient.ts';

/** Who waits for an answer of the modelling kernel. Each kind of request has a topic of its own for its replies. */
export class KernelReplies {
  readonly command = new ReplyQueue<Message>();
  readonly broadcast = new ReplyQueue<Message>();
  readonly query = new ReplyQueue<Message>();
  readonly saved = new ReplyQueue<void>();
  private readonly queues = [this.command, this.broadcast, this.query, this.saved];

  subscribe(client: StompClient, sessionId: string): void {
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
  }

  clear(): void {
    for (const queue of this.queues) queue.clear();
  }
}
