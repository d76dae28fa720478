import { expect, it, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import type { Comment, Reply } from './comments.ts';
import { commentsOf } from './projectComments.ts';

const comment = (id: string, createTime: number, text = id): Comment => ({
  ...{ id, userId: 'zhoumin', userName: '周敏', text, documentId: '', elementTopoId: '' },
  ...{ createTime, lastEditTime: createTime, replies: [], resolved: false },
});
const reply = (id: string, commentId: string, createTime: number): Reply => ({
  ...comment(id, createTime),
  commentId,
});

it('lists each comment once and as it is now, whatever changes while two loads are under way', async () => {
  const service = await signedInService();
  const answered = { ...comment('old', 1), replies: [reply('second', 'old', 3), reply('first', 'old', 2)] };
  const stored = [answered, comment('gone', 4), comment('edited', 5)];
  service.server.faults.push({ path: '/getAllComments', reply: stored, delay: 100 });
  const project = commentsOf('p');
  const older = project.load();
  project.load();
  project.sync({ mode: 'add', told: comment('new', 6) });
  project.sync({ mode: 'delete', told: comment('gone', 4) });
  project.sync({ mode: 'update', told: comment('edited', 5, 'better') });
  project.sync({ mode: 'addReply', told: reply('third', 'old', 7) });
  await older;
  const listed = project.state.comments?.map(({ text, replies }) => [text, ...replies.map(({ id }) => id)]);
  expect(listed).toEqual([['new'], ['better'], ['old', 'first', 'second', 'third']]);
});

it('keeps the list when it can’t be loaded again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const service = await signedInService();
  const project = commentsOf('p');
  service.server.faults.push({ path: '/getAllComments', reply: [comment('old', 1)], times: 1 });
  await project.load();
  service.server.faults.push({ path: '/getAllComments', reply: { code: 500, message: '稍后再试' } });
  await project.load();
  expect(project.state).toMatchObject({ comments: [{ id: 'old' }], failure: '稍后再试' });
});

it('loads the list that has failed as soon as the hub tells of a comment', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const service = await signedInService();
  const project = commentsOf('other');
  service.server.faults.push({
    path: '/getAllComments',
    reply: { code: 500, message: '稍后再试' },
    times: 1,
  });
  await project.load();
  service.server.faults.push({ path: '/getAllComments', reply: [comment('old', 1)] });
  project.sync({ mode: 'add', told: comment('new', 2) });
  await until(() => expect(project.state.comments?.map(({ id }) => id)).toEqual(['old']));
  expect(project.state.failure).toBe('');
});
