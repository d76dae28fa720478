// The comments on all documents of the current project: loaded whole, then kept up by what the hub tells.
import { eventBus } from '../../../common/eventBus.ts';
import { expectList, httpClient } from '../../../common/httpClient.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { newestOnly } from '../../../common/newestOnly.ts';
import { reasonOf } from '../../../common/notice.ts';
import { appManager } from '../appManager.ts';
import { applyChange, arrange, type Comment, type CommentChange, type Comments } from './comments.ts';

type State = {
  /** Nothing until they have been loaded. */
  comments?: Comments | undefined;
  /** Why they could not be loaded. */
  failure: string;
  isOpen: boolean;
  /** Somebody has written while the panel was closed. */
  hasNewMessage: boolean;
};

const closed: State = { comments: undefined, failure: '', isOpen: false, hasNewMessage: false };

export const isOwn = ({ userId }: { userId: string }) =>
  String(userId) === String(identityManager.state.userId);

export class CommentManager extends LiveState<State> {
  private readonly begin = newestOnly();
  /** What has changed since the newest load began: its reply may not know of it yet. */
  private since: CommentChange[] = [];

  constructor() {
    super(closed);
  }

  open(): void {
    this.set({ isOpen: true, hasNewMessage: false });
  }

  close(): void {
    this.set({ isOpen: false });
  }

  async load(): Promise<void> {
    const isNewest = this.begin();
    this.since = [];
    try {
      const reply = await httpClient.get<unknown>(`/getAllComments/${appManager.projectId}`);
      if (!isNewest()) return;
      const comments = arrange(expectList<Comment>(reply));
      this.set({ comments: this.since.reduce(applyChange, comments), failure: '' });
    } catch (error) {
      console.warn('comments', error);
      if (isNewest()) this.set({ failure: reasonOf(error, '加载失败，请稍后再试！') });
    }
  }

  /** Takes up what the hub tells of one comment or reply. */
  syncComment(change: CommentChange): void {
    const { comments, isOpen, hasNewMessage } = this.state;
    this.since.push(change);
    const isNews = !isOpen && change.mode !== 'delete' && !(change.mode !== 'update' && isOwn(change.told));
    this.set({
      comments: comments && applyChange(comments, change),
      hasNewMessage: hasNewMessage || isNews,
    });
    eventBus.emit('commentChanged', change);
  }

  dispose(): void {
    this.begin();
    this.set(closed);
  }
}

export const commentManager = new CommentManager();
