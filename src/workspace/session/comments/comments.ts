// The comments of a project as the service tells them, and what each change of one does to the list.
import { identityManager } from '../../../common/identityManager.ts';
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

/** A text as it is shown. A web page sends line breaks as marks, and the service may remove blanks at the ends. */
export const wordsOf = (text: string) => text.replaceAll('<br/>', '\n').trim();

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
  const texts = { userName: userName ?? '', text: wordsOf(String(text ?? '')), commentId: commentId ?? '' };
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

/** A text that the service hasn't answered yet. */
export function unsent(text: string, documentId: string, commentId: string): Comment & Reply {
  const { userId, nickName, userName } = identityManager.state;
  const now = Date.now();
  return {
    id: `unsent ${Math.random()}`,
    userId: String(userId),
    userName: nickName || userName,
    text: wordsOf(text),
    createTime: now,
    lastEditTime: now,
    documentId,
    commentId,
    elementTopoId: '',
    resolved: false,
    replies: [],
  };
}
export const isUnsent = ({ id }: Reply | Comment) => id.startsWith('unsent');

/** All answers to a comment, or all comments. */
export const textsAt = (commentId: string, comments: Comments = []): readonly (Comment | Reply)[] =>
  commentId ? (comments.find(({ id }) => id === commentId)?.replies ?? []) : comments;

/** Changes a comment or an answer, or takes it away. */
export function alter<Told extends { id: string; replies?: readonly Reply[] }>(
  texts: readonly Told[],
  id: string,
  changed?: Partial<Comment>,
): Told[] {
  return texts.flatMap(told => {
    if (told.id === id) return changed ? [{ ...told, ...changed }] : [];
    return [told.replies ? { ...told, replies: alter(told.replies, id, changed) } : told];
  });
}

function withReply(comment: Comment, reply: Reply): Comment {
  const known = comment.replies.some(({ id }) => id === reply.id);
  const replies = comment.replies.map(other => (other.id === reply.id ? reply : other));
  return { ...comment, replies: known ? replies : [...replies, reply] };
}
