import type { MessageHandler, StompClient, Subscription } from './StompClient.ts';

/**
 * Listens from the first moment and keeps what it hears until it is opened. Without it, what others do in the
 * meantime would be missed.
 */
export class HeldTopics {
  private readonly client: StompClient;
  private readonly subscriptions: Subscription[] = [];
  private held?: (() => void)[] | undefined = [];

  constructor(client: StompClient) {
    this.client = client;
  }

  subscribe(destination: string, handler: MessageHandler): void {
    const subscription = this.client.subscribe(destination, (body, headers) => {
      if (this.held) this.held.push(() => handler(body, headers));
      else handler(body, headers);
    });
    this.subscriptions.push(subscription);
  }

  open(): void {
    const held = this.held ?? [];
    this.held = undefined;
    for (const hand of held)
      try {
        hand();
      } catch (error) {
        console.error('hub message', error);
      }
  }

  /** Throws away what it has kept. */
  close(): void {
    this.held = [];
    for (const subscription of this.subscriptions.splice(0)) subscription.unsubscribe();
  }
}
