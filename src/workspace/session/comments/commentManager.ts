// The comments on all documents of the current project: loaded whole, then kept up by what the hub tells.
import { eventBus } from '../../../common/eventBus.ts';
import { expectList, httpClient } from '../../../common/httpClient.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { reasonOf } from '../../../common/notice.ts';
import { userSession } from '../../../common/userSession.ts';
import { newestOnly } from '../../../common/watch.ts';
import { appManager } from '../appManager.ts';
import { applyChange, type CommentChange, type Comments, readComments } from './comments.ts';

type State = {
  /** Undefined until they have been loaded. */
  comments?: Comments | undefined;
  /** Why they could not be loaded. */
  failure: string;
  isOpen: boolean;
  /** The projects in which somebody has written since the user last looked at their comments. */
  unread: ReadonlySet<string>;
};

const closed = { comments: undefined, failure: '', isOpen: false };

export const isOwn = ({ userId }: { userId: string }) =>
  String(userId) === String(identityManager.state.userId);

export async function fetchComments(projectId: string): Promise<Comments> {
  return readComments(expectList(await httpClient.get(`/getAllComments/${projectId}`)));
}

export class CommentManager extends LiveState<State> {
  private readonly begin = newestOnly();
  /** What has changed since the newest load began: its reply may not know of it yet. */
  private since: CommentChange[] = [];

  constructor() {
    super({ ...closed, unread: new Set() });
  }

  get hasNewMessage(): boolean {
    return this.state.unread.has(appManager.projectId);
  }

  open(): void {
    this.set({ isOpen: true });
    this.mark(false);
  }

  close(): void {
    this.set({ isOpen: false });
  }

  async load(): Promise<void> {
    const isNewest = this.begin();
    this.since = [];
    try {
      const comments = await fetchComments(appManager.projectId);
      if (isNewest()) this.set({ comments: this.since.reduce(applyChange, comments), failure: '' });
    } catch (error) {
      console.warn('comments', error);
      if (isNewest()) this.set({ failure: reasonOf(error, '加载失败，请稍后再试！') });
    }
  }

  /** Takes up what the hub tells of one comment or reply. */
  syncComment(change: CommentChange): void {
    const { comments, failure, isOpen } = this.state;
    this.since.push(change);
    if (comments) this.set({ comments: applyChange(comments, change) });
    // A notice shows that the connection works again.
    else if (failure) this.load();
    if (!isOpen && change.mode !== 'delete' && !(change.mode !== 'update' && isOwn(change.told)))
      this.mark(true);
    eventBus.emit('commentChanged', change);
  }

  /** New comments stay marked until the user has seen them, also when he comes back later. */
  dispose(): void {
    this.begin();
    this.set(closed);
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

userSession.onEnd(() => commentManager.forgetUnread());
