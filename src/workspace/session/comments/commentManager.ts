// Whether the user looks at the comments of the open project, and in which projects there are new ones.
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import type { CommentChange } from './comments.ts';
import { currentComments, isOwn } from './projectComments.ts';

type State = {
  isOpen: boolean;
  /** The projects in which somebody has written since the user last looked at their comments. */
  unread: ReadonlySet<string>;
};

class CommentManager extends LiveState<State> {
  constructor() {
    super({ isOpen: false, unread: new Set() });
  }

  get hasNewMessage(): boolean {
    return this.state.unread.has(appManager.projectId);
  }

  open(): void {
    this.set({ isOpen: true });
    this.mark(false);
  }

  /** New comments stay marked until the user has seen them, also when he comes back later. */
  close(): void {
    this.set({ isOpen: false });
  }

  /** Takes up what the hub tells of a comment in the open project. */
  syncComment(change: CommentChange): void {
    const { mode, told } = change;
    const record = currentComments();
    // The hub doesn't say who has resolved a comment. It may be this user, who has closed the panel since.
    const isNews = mode === 'update' ? !record.isChanging : mode !== 'delete' && !isOwn(told);
    record.sync(change);
    if (isNews && !this.state.isOpen) this.mark(true);
  }

  forgetUnread(): void {
    this.set({ unread: new Set() });
  }

  private mark(isUnread: boolean): void {
    const others = [...this.state.unread].filter(id => id !== appManager.projectId);
    this.set({ unread: new Set(isUnread ? [...others, appManager.projectId] : others) });
  }
}

export const commentManager = new CommentManager();

eventBus.on('commentChanged', change => commentManager.syncComment(change));
eventBus.on('commentRefused', reason => currentComments().refuse(reason));
userSession.onEnd(() => commentManager.forgetUnread());
