// The comments on all documents of a project, and what this user does to them.
import { expectList, httpClient, loseOutcome, Refusal } from '../../../common/httpClient.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { KeptRecord } from '../../../common/KeptRecord.ts';
import { reasonOf } from '../../../common/notice.ts';
import { oneForEach } from '../../../common/oneForEach.ts';
import { pause } from '../../../common/pause.ts';
import { Lifetime } from '../../scene/workspaceLife.ts';
import { appManager } from '../appManager.ts';
import { openPlace } from '../documents/openPlace.ts';
import type { Hub } from '../hub/Hub.ts';
import { noAnswer } from '../hub/kernel.ts';
import { projectAccessController } from '../projectAccessController.ts';
import {
  alter,
  applyChange,
  type Comment,
  type CommentChange,
  type Comments,
  isUnsent,
  type Reply,
  readComments,
  textsAt,
  unsent,
  wordsOf,
} from './comments.ts';

type State = {
  /** Undefined until they have been loaded. */
  comments?: Comments | undefined;
  /** Why they could not be loaded. */
  failure: string;
};

let hub: Hub | undefined;

/** To be called once for each connection. */
export const connectComments = (connected: Hub) => {
  hub = connected;
};

/** In seconds: how long the hub may take to tell of a change before the list is loaded again. Together four minutes. */
const waits = [1, 2, 4, 8, 16, 32, 64, 128];

type Edit = (comments: Comments) => Comments;
type Headers = Record<string, string>;

export const isOwn = ({ userId }: { userId: string }) =>
  String(userId) === String(identityManager.state.userId);

/** How the hub calls a comment or an answer. */
const named = (told: Comment | Reply): [kind: string, names: Headers] =>
  'commentId' in told
    ? ['Reply', { commentId: told.commentId, replyId: told.id }]
    : ['Comment', { commentId: told.id }];

const inList = (edit: Edit) => (state: State) => ({
  ...state,
  comments: state.comments && edit(state.comments),
});

class ProjectComments extends KeptRecord<State> {
  private readonly projectId: string;
  /** Refuse the changes that wait for the hub, the oldest first. */
  private readonly refusals = new Set<(reason: Refusal) => void>();

  constructor(projectId: string) {
    super({ failure: '' }, async () => {
      const told = expectList(await httpClient.get(`/getAllComments/${projectId}`));
      return { comments: readComments(told), failure: '' };
    });
    this.projectId = projectId;
  }

  protected override missed(reason: unknown): void {
    const failure = reasonOf(reason, '加载失败，请稍后再试！');
    this.hear(state => ({ ...state, failure }));
  }

  /** Takes up what the hub tells of one comment or reply. */
  sync(change: CommentChange): void {
    this.hear(inList(comments => applyChange(comments, change)));
    // A notice shows that the connection works again.
    if (!this.state.comments && this.state.failure) this.load();
  }

  /** The hub answers in order, and doesn't say what it refuses. */
  refuse(reason: string): void {
    const [oldest] = this.refusals;
    oldest?.(new Refusal(reason));
  }

  /** Writes a new comment, or an answer to one. `piece` says what the piece is called that it is about. */
  async write(text: string, answered?: Comment, piece?: () => Promise<string>): Promise<void> {
    const { documentId } = openPlace();
    // An older text in the same words would count as this one if the list came later.
    if (!this.state.comments) await this.load();
    if (!this.state.comments) throw new Refusal(noAnswer);
    const commentId = answered?.id ?? '';
    const isThere = this.finder(text, commentId);
    // What the piece is called isn't known yet, but its "定位" takes its room at once.
    const told = { ...unsent(text, documentId, commentId), elementTopoId: piece ? 'unsent' : '' };
    const mode = answered ? 'addReply' : 'add';
    const add: Edit = comments => (isThere(comments) ? comments : applyChange(comments, { mode, told }));
    return answered
      ? this.editAt(answered, add, '/createReply', { commentId, text })
      : this.edit(add, '/createComment', { documentId, text, elementTopoId: '' }, piece);
  }

  rewrite(told: Comment | Reply, text: string): Promise<void> {
    const [kind, names] = named(told);
    const rewritten: Edit = comments => alter(comments, told.id, { text: wordsOf(text) });
    return this.editAt(told, rewritten, `/edit${kind}`, { ...names, text });
  }

  delete(told: Comment | Reply): Promise<void> {
    const [kind, names] = named(told);
    return this.edit(comments => alter(comments, told.id), `/delete${kind}`, names);
  }

  resolve({ id: commentId }: Comment, resolved: boolean): Promise<void> {
    const destination = resolved ? '/resolveComment' : '/reopenComment';
    return this.edit(comments => alter(comments, commentId, { resolved }), destination, { commentId });
  }

  /** What the user has written there in these words. */
  written(text: string, commentId: string, comments = this.state.comments): readonly (Comment | Reply)[] {
    return textsAt(commentId, comments).filter(told => isOwn(told) && told.text === wordsOf(text));
  }

  /**
   * The result says whether a list has this text of the user's, apart from what he has written so far. What is still on its
   * way in the same words arrives first.
   */
  private finder(text: string, commentId: string): (comments: Comments) => boolean {
    const before = this.written(text, commentId);
    const known = new Set(before.map(({ id }) => id));
    const awaited = before.filter(isUnsent).length;
    return comments =>
      this.written(text, commentId, comments).filter(({ id }) => !known.has(id)).length > awaited;
  }

  /** The hub says nothing to what is written at a comment that somebody has deleted, and the text would be lost. */
  private async editAt({ id }: Comment | Reply, ...change: Parameters<ProjectComments['edit']>) {
    await this.edit(...change);
    const isThere = this.told.comments?.some(
      told => told.id === id || told.replies.some(reply => reply.id === id),
    );
    if (!isThere) throw new Refusal('该注释已被删除');
  }

  private edit(
    edit: Edit,
    destination: string,
    headers: Headers,
    piece?: () => Promise<string>,
  ): Promise<void> {
    return this.change(inList(edit), async () => {
      if (!projectAccessController.isWritable()) throw new Refusal('您没有评论的权限');
      const names = piece && { elementTopoId: await piece() };
      const client = hub?.client;
      if (!client?.connected) throw new Refusal(noAnswer);
      client.send(destination, { projectId: this.projectId, ...headers, ...names });
      await this.made(edit, () => client.connected);
    });
  }

  /** A change is made once `edit` finds nothing left to do: the hub answers for certain only what it refuses. */
  private async made(edit: Edit, isHeard: () => boolean): Promise<void> {
    const life = new Lifetime();
    const answer = new Promise<'made'>((resolve, reject) => {
      const look = () => {
        const { comments } = this.told;
        if (comments && JSON.stringify(edit(comments)) === JSON.stringify(comments)) resolve('made');
      };
      life.add(this.subscribe(look));
      this.refusals.add(reject);
      life.add(() => this.refusals.delete(reject));
    });
    try {
      for (const wait of waits) {
        if (await Promise.race([answer, pause(wait * 1000)])) return;
        if (!isHeard() && wait > 5) break;
        // Not every service tells of all changes, and none tells a user who has left.
        this.load();
      }
      throw loseOutcome();
    } finally {
      life.end();
    }
  }
}

export const commentsOf = oneForEach(projectId => new ProjectComments(projectId));

/** The comments of the open project. */
export const currentComments = () => commentsOf(appManager.projectId);
