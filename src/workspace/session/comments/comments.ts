// The comments of a project as the service tells them, and what each change of one does to the list.
import { getStampTime, type ServiceTime } from '../../../common/time.ts';

export type Reply = {
  id: string;
  userId: string;
  userName: string;
  text: string;
  createTime: ServiceTime;
  /** The comment that it answers. */
  commentId: string;
};

export type Comment = Omit<Reply, 'commentId'> & {
  lastEditTime: ServiceTime;
  /** The oldest first. */
  replies: readonly Reply[];
  resolved: boolean;
  documentId: string;
  /** The address of a picture that came with it. */
  img?: string;
};

/** The newest first. */
export type Comments = readonly Comment[];

const age = (a: Reply | Comment, b: Reply | Comment) =>
  getStampTime(a.createTime).getTime() - getStampTime(b.createTime).getTime();

export const arrange = (comments: Comments): Comments =>
  comments
    .map(comment => ({ ...comment, replies: [...(comment.replies ?? [])].sort(age) }))
    .sort((a, b) => age(b, a));

/** Somebody has changed a comment, or a reply to one. */
export type CommentChange =
  { mode: 'add' | 'update' | 'delete'; told: Comment } | { mode: 'addReply' | 'updateReply'; told: Reply };

export function applyChange(comments: Comments, { mode, told }: CommentChange): Comments {
  const others = comments.filter(({ id }) => id !== told.id);
  switch (mode) {
    case 'add':
      return arrange([...others, told]);
    case 'update':
      return others.length < comments.length ? arrange([...others, told]) : comments;
    case 'delete':
      return others;
    case 'addReply':
    case 'updateReply':
      return comments.map(comment => (comment.id === told.commentId ? withReply(comment, told) : comment));
  }
}

function withReply(comment: Comment, reply: Reply): Comment {
  const known = comment.replies.some(({ id }) => id === reply.id);
  const replies = comment.replies.map(other => (other.id === reply.id ? reply : other));
  return { ...comment, replies: known ? replies : [...replies, reply] };
}
