// Sends what this user does with comments. Each operation ends once the hub has told everybody of it, him too.
import { eventBus } from '../../../common/eventBus.ts';
import { Refusal } from '../../../common/httpClient.ts';
import { within } from '../../../common/within.ts';
import { appManager } from '../appManager.ts';
import { hubConnection } from '../hub/hubConnection.ts';
import { openPlace } from '../openPlace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { commentManager, isOwn } from './commentManager.ts';
import type { Comment, CommentChange, Reply } from './comments.ts';

const patience = 10_000;

export const commentHub = {
  createComment(text: string): Promise<void> {
    const { documentId } = openPlace();
    const isIt = ({ mode, told }: CommentChange) => mode === 'add' && isOwn(told);
    return tell('/createComment', { documentId, text, elementTopoId: '' }, isIt);
  },

  createReply({ id: commentId }: Comment, text: string): Promise<void> {
    const isIt = ({ mode, told }: CommentChange) =>
      mode === 'addReply' && told.commentId === commentId && isOwn(told);
    return tell('/createReply', { commentId, text }, isIt);
  },

  deleteComment({ id: commentId }: Comment): Promise<void> {
    return tell(
      '/deleteComment',
      { commentId },
      ({ mode, told }) => mode === 'delete' && told.id === commentId,
    );
  },

  deleteReply({ id: replyId, commentId }: Reply): Promise<void> {
    return update('/deleteReply', commentId, { replyId });
  },

  markResolved({ id }: Comment, resolved: boolean): Promise<void> {
    return update(resolved ? '/resolveComment' : '/reopenComment', id);
  },
};

/** Not every service tells of these changes; then the list is loaded anew. */
async function update(destination: string, commentId: string, headers: Record<string, string> = {}) {
  const isIt = ({ mode, told }: CommentChange) => mode === 'update' && told.id === commentId;
  await tell(destination, { commentId, ...headers }, isIt, 2000).catch(error => {
    if (error instanceof Refusal) throw error;
    return commentManager.load();
  });
}

async function tell(
  destination: string,
  headers: Record<string, string>,
  isIt: (change: CommentChange) => boolean,
  wait = patience,
): Promise<void> {
  if (!projectAccessController.isWritable()) throw new Refusal('您没有评论的权限');
  let end = () => {};
  const told = new Promise<void>(resolve => {
    end = eventBus.on('commentChanged', change => isIt(change) && resolve());
  });
  hubConnection.client?.send(destination, { projectId: appManager.projectId, ...headers });
  await within(wait, told).finally(end);
}
