// The comments on a project's documents, each with its replies.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { documentsOf } from './documents.ts';
import type { Comment, Text, User } from './records.ts';
import type { LocalServer } from './server.ts';

type Written = Pick<Text, 'text' | 'projectId' | 'documentId'>;

export function newText(
  user: Pick<User, 'id' | 'nickname'>,
  written: Written,
  createTime = Date.now(),
): Text {
  return { id: randomUUID(), userId: user.id, userName: user.nickname, createTime, ...written };
}

export const newComment = (text: Text, elementTopoId = ''): Comment => ({
  ...text,
  lastEditTime: text.createTime,
  replies: [],
  elementTopoId,
  resolved: false,
  resolvedUserId: '',
  resolvedUserName: '',
  img: '',
});

/** A sample project comes with a question about its flange. */
export function commentsOf(data: Data, projectId: string): Comment[] {
  const known = data.comments.get(projectId);
  if (known) return known;
  // Either may have closed his account.
  const personOf = (id: string, nickname: string) =>
    data.users.find(user => user.id === id) ?? { id, nickname };
  const comments = documentsOf(data, projectId)
    .filter(({ model }) => model === 'flange')
    .map(({ id: documentId, createTime }): Comment => {
      const places = { projectId, documentId };
      const question = { ...places, text: '螺栓孔能否改成 M16？客户现场没有 M14 的螺栓。' };
      const comment = newComment(newText(personOf('zhoumin', '周敏'), question, createTime));
      const answer = { ...places, text: '可以，下一版改。' };
      const reply = newText(personOf('1', '林工'), answer, createTime + 3_600_000);
      return { ...comment, replies: [{ ...reply, commentId: comment.id }] };
    });
  data.comments.set(projectId, comments);
  return comments;
}

export function commentPaths(server: LocalServer, data: Data): void {
  server.on('GET /prod/getAllComments/:project', 'Read', ({ params }) =>
    commentsOf(data, params.project ?? ''),
  );
}
