// Sends what this user does with comments. Each operation ends once the project's comments show it.
import { Refusal } from '../../../common/httpClient.ts';
import { userSession } from '../../../common/userSession.ts';
import { within } from '../../../common/within.ts';
import { appManager } from '../appManager.ts';
import { hubConnection } from '../hub/hubConnection.ts';
import { openPlace } from '../openPlace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { commentManager, fetchComments, isOwn } from './commentManager.ts';
import { type Comment, type Comments, type Reply, wordsOf } from './comments.ts';

type Headers = Record<string, string>;
type IsDone = (comments: Comments) => boolean;

const patience = 10_000;
/** Not every service tells of these changes, so the list is soon loaded anew. */
const shortPatience = 2000;

const find = (comments: Comments, id: string) => comments.find(comment => comment.id === id);
const repliesTo = (comments: Comments, id: string) => find(comments, id)?.replies ?? [];

export const commentHub = {
  createComment(text: string, elementTopoId = ''): Promise<void> {
    return write('/createComment', { documentId: openPlace().documentId, text, elementTopoId });
  },

  createReply({ id: commentId }: Comment, text: string): Promise<void> {
    return write('/createReply', { commentId, text });
  },

  edit(told: Comment | Reply, text: string): Promise<void> {
    const isReply = 'commentId' in told;
    const commentId = isReply ? told.commentId : told.id;
    const isChanged: IsDone = comments =>
      [...comments, ...repliesTo(comments, commentId)].some(now => now.id === told.id && isSame(now, text));
    return isReply
      ? change('/editReply', { commentId, replyId: told.id, text }, isChanged)
      : change('/editComment', { commentId, text }, isChanged);
  },

  deleteComment({ id: commentId }: Comment): Promise<void> {
    return change('/deleteComment', { commentId }, comments => !find(comments, commentId));
  },

  deleteReply({ id: replyId, commentId }: Reply): Promise<void> {
    const isGone: IsDone = comments => !repliesTo(comments, commentId).some(({ id }) => id === replyId);
    return change('/deleteReply', { commentId, replyId }, isGone, shortPatience);
  },

  markResolved({ id: commentId }: Comment, resolved: boolean): Promise<void> {
    const isMarked: IsDone = comments => find(comments, commentId)?.resolved !== !resolved;
    const destination = resolved ? '/resolveComment' : '/reopenComment';
    return change(destination, { commentId }, isMarked, shortPatience);
  },

  /** Nobody knows any more whether this text was sent. If this user has written the same there, it was. */
  doubt(text: string, commentId: string): void {
    sent.set(keyOf(text, commentId), findNew(text, commentId));
  },

  /** Whether a text that was sent is among the comments, however late it has come. Tells it once. */
  hasArrived(text: string, commentId: string): boolean {
    const { comments = [] } = commentManager.state;
    const key = keyOf(text, commentId);
    return Boolean(sent.get(key)?.(comments)) && sent.delete(key);
  },
};

/** The service may take blanks off the ends. */
const isSame = (told: Comment | Reply, text: string) => wordsOf(told).trim() === text.trim();

/** How each text that was sent is found. It stays here until it has been seen. */
const sent = new Map<string, IsDone>();
const keyOf = (text: string, commentId = '') => `${commentId} ${text}`;

userSession.onEnd(() => sent.clear());

/** A new comment, or the answer to one. Sent again after a failure, it isn't there twice. */
async function write(destination: string, headers: Headers): Promise<void> {
  const { text = '', commentId } = headers;
  const key = keyOf(text, commentId);
  const isThere = sent.get(key) ?? findNew(text, commentId);
  const isAgain = sent.has(key);
  sent.set(key, isThere);
  if (!isAgain || !isThere(await fetchComments(appManager.projectId)))
    await change(destination, headers, isThere);
  sent.delete(key);
}

/** The user may have written the same before, and may write something else on another device now. */
function findNew(text: string, commentId?: string): IsDone {
  const listIn = (comments: Comments): readonly (Comment | Reply)[] =>
    commentId ? repliesTo(comments, commentId) : comments;
  const known = new Set(listIn(commentManager.state.comments ?? []).map(({ id }) => id));
  return comments => listIn(comments).some(told => isOwn(told) && isSame(told, text) && !known.has(told.id));
}

async function change(destination: string, headers: Headers, isDone: IsDone, wait = patience): Promise<void> {
  if (!projectAccessController.isWritable()) throw new Refusal('您没有评论的权限');
  const { projectId } = appManager;
  const { client } = hubConnection;
  const isHeard = () => client?.connected && client === hubConnection.client;
  const isShown = () => isDone(commentManager.state.comments ?? []) && commentManager.state.comments;
  let end = () => {};
  const settled = new Promise<void>(resolve => {
    end = commentManager.subscribe(() => (isShown() || !isHeard()) && resolve());
  });
  client?.send(destination, { projectId, ...headers });
  await within(wait, settled).catch(() => {});
  end();
  if (isShown()) return;
  // Nobody has told of it. It may be there all the same, also when the user has left meanwhile.
  if (isHeard()) await commentManager.load();
  else if (isDone(await fetchComments(projectId))) return;
  if (!isShown()) throw new Error('the comments show nothing of it');
}
