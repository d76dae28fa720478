import { isAnswer } from './httpClient.ts';
import { LiveState } from './LiveState.ts';
import { reasonOf } from './notice.ts';
import { restAfter } from './untilAnswered.ts';
import { newestOnly } from './watch.ts';

/**
 * What the service keeps, as the app shows it. When an answer gets lost, the app may still show what was there before the
 * user's last change, and he would make that again. So it loads anew until the service answers, for as long as anybody
 * looks at it.
 */
export abstract class LoadedState<State extends object> extends LiveState<State> {
  private failures = 0;
  private readonly newest = newestOnly();

  protected async loadLater(error: unknown, load: () => unknown): Promise<void> {
    const isNewest = this.newest();
    if (isAnswer(error)) return;
    this.failures += 1;
    await restAfter(this.failures);
    if (isNewest() && this.isFollowed) load();
  }

  /** Called with each answer. */
  protected settle(): void {
    this.failures = 0;
    this.newest();
  }
}

export const whyNotLoaded = (error: unknown): string => reasonOf(error, '加载失败，请检查网络');
