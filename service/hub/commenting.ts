// Comments are written, answered and changed over the hub. Everybody in the project hears of it, the author too.
import { commentsOf, newComment, newText } from '../comments.ts';
import type { Data } from '../data.ts';
import type { Comment, Text } from '../records.ts';
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';
import { needing, type Requests, type Sessions } from './Sessions.ts';

type Mode = 'add' | 'update' | 'delete' | 'addReply' | 'updateReply';
type Headers = Frame['headers'];

const isOwn = ({ user }: Session, { userId }: Text) => user.id === userId;

export function commenting(data: Data, sessions: Sessions): Requests {
  function tell(projectId: string, mode: Mode, changed: Text): void {
    for (const session of sessions.inProject(projectId))
      session.tell(`/syncComment/${projectId}`, changed, { mode, modifiedId: changed.id });
  }

  /**
   * Makes a request that changes one comment. `change` returns what everybody is told, or nothing when the sender may
   * not change the comment.
   */
  const about =
    (change: (comment: Comment, session: Session, headers: Headers) => [Mode, Text] | undefined) =>
    (session: Session, { headers }: Frame) => {
      const { projectId = '', commentId } = headers;
      const comment = commentsOf(data, projectId).find(({ id }) => id === commentId);
      const told = comment && change(comment, session, headers);
      data.keeper.keep();
      if (told) tell(projectId, ...told);
    };

  const resolve = (resolved: boolean) =>
    about((comment, { user }) => {
      const [resolvedUserId, resolvedUserName] = resolved ? [user.id, user.nickname] : ['', ''];
      return ['update', Object.assign(comment, { resolved, resolvedUserId, resolvedUserName })];
    });

  return needing('Comment', {
    '/createComment'(session, { headers }) {
      const { projectId = '', documentId = '', text = '', elementTopoId } = headers;
      const comment = newComment(newText(session.user, { projectId, documentId, text }), elementTopoId);
      commentsOf(data, projectId).push(comment);
      data.keeper.keep();
      session.tell('/user/createComment', comment);
      tell(projectId, 'add', comment);
    },
    '/editComment': about((comment, session, { text = '' }) => {
      if (!isOwn(session, comment)) return;
      return ['update', Object.assign(comment, { text, lastEditTime: Date.now() })];
    }),
    '/deleteComment': about((comment, session) => {
      if (!isOwn(session, comment)) return;
      const comments = commentsOf(data, comment.projectId);
      comments.splice(comments.indexOf(comment), 1);
      return ['delete', comment];
    }),
    '/resolveComment': resolve(true),
    '/reopenComment': resolve(false),

    '/createReply': about((comment, { user }, { text = '' }) => {
      const { id: commentId, projectId, documentId } = comment;
      const reply = { ...newText(user, { projectId, documentId, text }), commentId };
      comment.replies.push(reply);
      return ['addReply', reply];
    }),
    '/editReply': about((comment, session, { replyId, text = '' }) => {
      const reply = comment.replies.find(({ id }) => id === replyId);
      if (reply && isOwn(session, reply)) return ['updateReply', Object.assign(reply, { text })];
    }),
    /** No mode tells of a deleted reply, so the comment is sent without it. */
    '/deleteReply': about((comment, session, { replyId }) => {
      const place = comment.replies.findIndex(reply => reply.id === replyId && isOwn(session, reply));
      if (place < 0) return;
      comment.replies.splice(place, 1);
      return ['update', comment];
    }),
  });
}
