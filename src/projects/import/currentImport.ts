// The import that is running. There is only one at a time and all lists show it, because a second one would take its
// place on the banner and nobody would see how the first one ended.
import { eventBus } from '../../common/eventBus.ts';
import { LiveState } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import { userSession } from '../../common/userSession.ts';
import { readingTime } from '../../common/widgets/Toast.tsx';
import { announce, type NoticeKind } from '../tasks/notices.ts';

export type Progress = { name: string; message: string; type: NoticeKind; share?: number };

/** Shown when an import is started while another one runs. */
export const busyText = '正在导入中，请稍后...';

/** The result of an import stays readable for at least this time. */
const linger = 2000;

class CurrentImport extends LiveState<{ progress?: Progress }> {
  isRunning = false;
  /** Each tells whether the user sees its banner now. */
  private readonly banners = new Set<() => boolean>();
  private hiding?: ReturnType<typeof setTimeout>;

  constructor() {
    super({});
    eventBus.on('changeLoadingMessage', (message, type, share) => {
      if (this.progress) this.set({ progress: { name: this.progress.name, message, type, share } });
    });
  }

  /** Still set for a moment after the import has ended. */
  get progress(): Progress | undefined {
    return this.state.progress;
  }

  /** Adds a place that shows the progress, until the result is called. */
  showIn(isInSight: () => boolean): () => void {
    this.banners.add(isInSight);
    return () => this.banners.delete(isInSight);
  }

  begin(name: string): void {
    clearTimeout(this.hiding);
    this.isRunning = true;
    this.set({ progress: { name, message: '上传中...', type: 'loading' } });
  }

  /** Ends the import and makes the lists load again. */
  end(text?: string, kind: NoticeKind = 'error'): void {
    this.isRunning = false;
    if (text) announce(text, kind);
    // The user has gone elsewhere meanwhile, and nothing in the lists would tell him.
    const isSeen = [...this.banners].some(isInSight => isInSight());
    if (this.progress && text && kind === 'error' && !isSeen) say(`“${this.progress.name}”：${text}`);
    clearTimeout(this.hiding);
    this.hiding = setTimeout(
      () => this.set({ progress: undefined }),
      text ? Math.max(linger, readingTime(text)) : 0,
    );
    eventBus.emit('updateList');
  }

  forget(): void {
    clearTimeout(this.hiding);
    this.isRunning = false;
    this.set({ progress: undefined });
  }
}

export const currentImport = new CurrentImport();
userSession.onEnd(() => currentImport.forget());
