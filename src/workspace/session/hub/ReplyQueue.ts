/**
 * Replies carry no mark of the request that they answer, so they are matched by order. The newest callback stays
 * for replies that nobody asked for. This counts on one reply for each request.
 */
export class ReplyQueue<Reply> {
  private waiting: (((reply: Reply) => void) | undefined)[] = [];
  private newest?: (reply: Reply) => void;

  expect(callback?: (reply: Reply) => void): void {
    this.waiting.push(callback);
    this.newest = callback;
  }

  /** It won't come: those who ask later wait for their own. One that does come still finds the newest callback. */
  forget(callback: (reply: Reply) => void): void {
    this.waiting = this.waiting.filter(other => other !== callback);
  }

  /** Whom the reply that has just arrived belongs to. */
  take(): ((reply: Reply) => void) | undefined {
    return this.waiting.length > 0 ? this.waiting.shift() : this.newest;
  }

  clear(): void {
    this.waiting = [];
    this.newest = undefined;
  }
}
