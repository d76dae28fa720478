import type { MessageHandler, StompClient, Subscription } from './StompClient.ts';

/**
 * Listens from the first moment, and hands on what it has heard once it is opened. Whoever subscribes only then never
 * hears of what others did meanwhile.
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

  /** Nothing that was held is handed on any more. */
  close(): void {
    this.held = [];
    for (const subscription of this.subscriptions.splice(0)) subscription.unsubscribe();
  }
}
