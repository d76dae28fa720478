// The import that is under way. There is one at a time, whichever list it was started from, and all lists show it:
// a second one would take the place of the first, of whose end nobody would hear.
import { eventBus } from '../../common/eventBus.ts';
import { LiveState } from '../../common/LiveState.ts';
import { userSession } from '../../common/userSession.ts';
import { readingTime } from '../../common/widgets/Toast.tsx';
import { announce, type NoticeKind } from './notices.ts';

export type Progress = { name: string; message: string; type: NoticeKind; share?: number };

/** Shown when an import is started while another one runs. */
export const busyText = '正在导入中，请稍后...';

/** The end of an import can be read at least so long. */
const linger = 2000;

class CurrentImport extends LiveState<{ progress?: Progress }> {
  isRunning = false;
  private hiding?: ReturnType<typeof setTimeout>;

  constructor() {
    super({});
    eventBus.on('changeLoadingMessage', (message, type, share) => {
      if (this.progress) this.set({ progress: { name: this.progress.name, message, type, share } });
    });
  }

  /** Also for a moment after the end. */
  get progress(): Progress | undefined {
    return this.state.progress;
  }

  begin(name: string): void {
    clearTimeout(this.hiding);
    this.isRunning = true;
    this.set({ progress: { name, message: '上传中...', type: 'loading' } });
  }

  /** The lists load what has come in. */
  end(text?: string, kind: NoticeKind = 'error'): void {
    this.isRunning = false;
    if (text) announce(text, kind);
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
