import { OutcomeUnknown, SessionEnded } from './httpClient.ts';
import { LoadedState } from './LoadedState.ts';
import { userSession } from './userSession.ts';
import { newestOnly } from './watch.ts';

/** What a change makes of a record. A record that has the change already stays as it is. */
export type Step<Data> = (data: Data) => Data;

const after = <Data>(data: Data, steps: readonly Step<Data>[]): Data =>
  steps.reduce((now, step) => step(now), data);

/**
 * A record that the service keeps, as its user sees it: what the service said last, with his unanswered changes laid
 * over it. So no answer undoes what he has done since, whenever it comes.
 */
export class KeptRecord<Data extends object> extends LoadedState<Data> {
  protected told: Data;
  private readonly first: Data;
  /** Gives nothing when the service has no such record: what is known then stays. */
  private readonly read: () => Promise<Data | undefined>;
  private readonly begin = newestOnly();
  /** The newest reading. Whoever waits for an older one goes on to wait for this. */
  private reading = Promise.resolve();
  /** What was told since the newest reading began: its answer may not know of it yet. */
  private since: Step<Data>[] = [];
  /** The oldest first. */
  private unanswered: readonly Step<Data>[] = [];

  constructor(first: Data, read: () => Promise<Data | undefined>) {
    super(first);
    this.first = first;
    this.told = first;
    this.read = read;
  }

  /** What is known stays when this fails. */
  load(): Promise<void> {
    this.reading = this.readAnew();
    return this.reading;
  }

  private async readAnew(): Promise<void> {
    const isNewest = this.begin();
    const isSignedIn = userSession.watch();
    this.since = [];
    try {
      const told = await this.read();
      if (!isNewest()) return this.reading;
      this.settle();
      if (told) this.show(after(told, this.since));
    } catch (error) {
      console.warn('a record that could not be loaded', error);
      if (!isNewest()) return this.reading;
      this.missed(error);
      this.loadLater(error, () => isSignedIn() && this.load());
    }
  }

  /** Called when the newest reading has failed. */
  protected missed(_reason: unknown): void {}

  /** Whether the user waits for an answer to a change. */
  get isChanging(): boolean {
    return this.unanswered.length > 0;
  }

  /** Takes up a change that the service has made, for this user or another. */
  hear(step: Step<Data>): void {
    this.since.push(step);
    this.show(step(this.told));
  }

  /**
   * Shows a change at once, while `send` asks the service for it. If the change isn't made, this fails and shows it no
   * longer.
   */
  async change(step: Step<Data>, send: () => Promise<unknown>): Promise<void> {
    this.unanswered = [...this.unanswered, step];
    this.show();
    try {
      await send();
      if (this.unanswered.includes(step)) this.hear(step);
    } catch (error) {
      // It may have been made all the same.
      if (error instanceof OutcomeUnknown) await this.load();
      throw error;
    } finally {
      this.unanswered = this.unanswered.filter(other => other !== step);
      this.show();
    }
  }

  /** Begins anew for another user. What is still on its way changes nothing here. */
  forget(): void {
    this.begin();
    this.reading = Promise.resolve();
    this.unanswered = [];
    this.show(this.first);
  }

  private show(told = this.told): void {
    this.told = told;
    this.set(after(told, this.unanswered));
  }
}

/** For requests that could overtake each other: each goes out once the one before has its answer. */
export function oneByOne(): <Answer>(send: () => Promise<Answer>) => Promise<Answer> {
  let latest: Promise<unknown> = Promise.resolve();
  return send => {
    const isSignedIn = userSession.watch();
    const answer = latest.then(() => {
      // The next user would make the change in his own name.
      if (!isSignedIn()) throw new SessionEnded('the session has ended');
      return send();
    });
    latest = answer.catch(() => {});
    return answer;
  };
}
