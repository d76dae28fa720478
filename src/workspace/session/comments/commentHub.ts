// Sends what this user does with comments. Each operation ends once the project's comments show it.
import { Refusal } from '../../../common/httpClient.ts';
import { userSession } from '../../../common/userSession.ts';
import { within } from '../../../common/within.ts';
import { Lifetime } from '../../scene/workspaceLife.ts';
import { appManager } from '../appManager.ts';
import { readNotice } from '../coeditors/notices.ts';
import { hubConnection } from '../hub/hubConnection.ts';
import { openPlace } from '../openPlace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { commentManager, fetchComments, isOwn } from './commentManager.ts';
import { type Comment, type Comments, type Reply, wordsOf } from './comments.ts';

type Headers = Record<string, string>;
type IsDone = (comments: Comments) => boolean;

/** In milliseconds. Not every service tells of all changes, so the list is loaded anew at each interval. */
const patience = 10_000;
const interval = 2000;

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
    return change('/deleteReply', { commentId, replyId }, isGone);
  },

  markResolved({ id: commentId }: Comment, resolved: boolean): Promise<void> {
    const isMarked: IsDone = comments => find(comments, commentId)?.resolved !== !resolved;
    const destination = resolved ? '/resolveComment' : '/reopenComment';
    return change(destination, { commentId }, isMarked);
  },

  /**
   * The app may have ended before the service confirmed this text. If this user has written the same there, it was
   * sent.
   */
  doubt(text: string, commentId: string): void {
    sent.set(keyOf(text, commentId), findNew(text, commentId));
  },

  /** Tells, once, whether a text that was sent is among the comments by now. */
  hasArrived(text: string, commentId: string): boolean {
    const { comments = [] } = commentManager.state;
    const key = keyOf(text, commentId);
    return Boolean(sent.get(key)?.(comments)) && sent.delete(key);
  },
};

/** The service may remove blanks at the ends. */
const isSame = (told: Comment | Reply, text: string) => wordsOf(told).trim() === text.trim();

/** Tells for each text that was sent how to find it among the comments. It stays here until it has been found. */
const sent = new Map<string, IsDone>();
const keyOf = (text: string, commentId = '') => `${commentId} ${text}`;

userSession.onEnd(() => sent.clear());

/** Sends a new comment or an answer. If it is sent again after a failure, it still comes only once. */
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

async function change(destination: string, headers: Headers, isDone: IsDone): Promise<void> {
  if (!projectAccessController.isWritable()) throw new Refusal('您没有评论的权限');
  const { projectId } = appManager;
  const { client } = hubConnection;
  const isHeard = () => client?.connected && client === hubConnection.client;
  const life = new Lifetime();
  const done = new Promise<void>((resolve, reject) => {
    const follow = () => {
      const { comments } = commentManager.state;
      if (isHeard() && comments && isDone(comments)) resolve();
    };
    life.add(commentManager.subscribe(follow));
    const answers = client?.subscribe('/user/createComment', body => {
      const { code, message } = readNotice(body);
      if (code) reject(new Refusal(message));
    });
    life.add(() => answers?.unsubscribe());
    // The hub tells nothing to a user who has left the document, so the list itself has to show it.
    const ask = async () => {
      if (isHeard()) await commentManager.load();
      else if (isDone(await fetchComments(projectId))) resolve();
    };
    let isAsking = false;
    const asking = setInterval(async () => {
      if (isAsking) return;
      isAsking = true;
      await ask().catch(error => console.warn('comments', error));
      isAsking = false;
    }, interval);
    life.add(() => clearInterval(asking));
  });
  client?.send(destination, { projectId, ...headers });
  await within(patience, done).finally(() => life.end());
}
