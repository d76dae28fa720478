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
  /** Names the piece of the model that it is about, if any. */
  elementTopoId: string;
  /** The address of a picture that came with it. */
  img?: string;
};

/** The newest first. */
export type Comments = readonly Comment[];

/** What somebody has written. A web page sends line breaks as marks. */
export const wordsOf = ({ text }: Pick<Reply, 'text'>) => text.replaceAll('<br/>', '\n');

/** What the service sends. A comment without an id could never be changed, and stays out. */
export const readComments = (told: readonly unknown[]): Comments => arrange(told.flatMap(readComment));

const arrange = (comments: Comments): Comments => [...comments].sort((a, b) => age(b, a));

const age = (a: Reply | Comment, b: Reply | Comment) =>
  getStampTime(a.createTime).getTime() - getStampTime(b.createTime).getTime();

function readComment(told: unknown): Comment[] {
  const { replies, documentId, elementTopoId, lastEditTime, resolved, img } = (told ??
    {}) as Partial<Comment>;
  return readReply(told).map(({ commentId: _, ...text }) => ({
    ...text,
    lastEditTime: lastEditTime ?? text.createTime,
    replies: (Array.isArray(replies) ? replies : []).flatMap(readReply).sort(age),
    resolved: resolved === true,
    documentId: documentId ?? '',
    elementTopoId: elementTopoId ?? '',
    ...(img && { img }),
  }));
}

function readReply(told: unknown): Reply[] {
  const { id, userId, userName, text, createTime, commentId } = (told ?? {}) as Partial<Reply>;
  if (!id) return [];
  const texts = { userName: userName ?? '', text: String(text ?? ''), commentId: commentId ?? '' };
  return [{ id, userId: String(userId ?? ''), ...texts, createTime: createTime ?? Date.now() }];
}

/** Somebody has changed a comment, or a reply to one. */
export type CommentChange =
  { mode: 'add' | 'update' | 'delete'; told: Comment } | { mode: 'addReply' | 'updateReply'; told: Reply };

/** Gives nothing for a kind of change that this app doesn't know. */
export function readChange(mode: string | undefined, told: unknown): CommentChange | undefined {
  switch (mode) {
    case 'add':
    case 'update':
    case 'delete':
      return readComment(told).map(comment => ({ mode, told: comment }))[0];
    case 'addReply':
    case 'updateReply':
      return readReply(told).map(reply => ({ mode, told: reply }))[0];
    default:
      return undefined;
  }
}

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
