import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { commentsOf, newComment, newText } from '../../../../service/comments.ts';
import { demoAccount, type Service } from '../../../../service/main.ts';
import { Refusal } from '../../../../service/model/command.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { userSession } from '../../../common/userSession.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { joinColleague, openSample } from '../hub/testWorkspace.ts';
import { commentDraft } from './commentDraft.ts';
import { commentHub } from './commentHub.ts';
import { commentManager } from './commentManager.ts';
import type { Comment, Reply } from './comments.ts';
import { keepDrafts } from './keptDrafts.ts';

let service: Service;
beforeEach(async () => {
  service = await signedInService();
  await identityManager.getUserInfo();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Tests have no storage to keep drafts in.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/** Opens a document and its comments. */
async function open() {
  const opened = await openSample(service);
  await until(() => expect(service.server.log.join()).toContain('SUBSCRIBE /user/queryCommandResult'));
  await commentManager.load();
  const written = () => commentsOf(service.data, opened.project).map(({ text }) => text);
  return { ...opened, written };
}

it('is gone once the comment is there, however late, and sends nothing twice', async () => {
  const { written } = await open();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  service.server.faults.push({ path: '/createComment', delay: 15_000, times: 1 });
  commentDraft.write('太薄');
  const sending = expect(commentDraft.send()).rejects.toThrow();
  // The service has taken it up before its delay begins.
  await until(() => expect(service.server.faults[0]?.times).toBe(0));
  await vi.advanceTimersByTimeAsync(10_000);
  await sending;
  expect(commentDraft.text).toBe('太薄');
  await vi.advanceTimersByTimeAsync(5000);
  await until(() => expect(commentDraft.text).toBe(''));
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
});

const firstComment = () => commentManager.state.comments?.[0] as Comment;

it('tells of a deletion that got lost', async () => {
  await open();
  const [answer] = firstComment().replies;
  service.server.faults.push({ path: '/deleteReply', reply: '', times: 1 });
  await expect(commentHub.deleteReply(answer as Reply)).rejects.toThrow();
});

it('tells at once why the service keeps no comment', async () => {
  await open();
  vi.spyOn(service.data.keeper, 'keep').mockImplementationOnce(() => {
    throw new Refusal('磁盘已满，更改未保存');
  });
  commentDraft.write('太窄');
  const start = Date.now();
  await expect(commentDraft.send()).rejects.toThrow('磁盘已满');
  expect([commentDraft.text, Date.now() - start < 5000]).toEqual(['太窄', true]);
});

it.each([
  ['a comment is resolved', '/resolveComment', () => commentHub.markResolved(firstComment(), true)],
  ['an answer is deleted', '/deleteReply', () => commentHub.deleteReply(firstComment().replies[0] as Reply)],
])('%s though the service needs three seconds', async (_, path, act) => {
  await open();
  service.server.faults.push({ path, delay: 3000 });
  await act();
  const { resolved, replies } = firstComment();
  expect(resolved || replies.length === 0).toBe(true);
});

it.each([
  ['an answer', () => commentDraft.reply(firstComment()), '太薄'],
  ['a change of an answer', () => commentDraft.edit(firstComment().replies[0] as Reply), '太薄'],
  ['a change of the comment', () => commentDraft.edit(firstComment()), '太薄'],
  ['a change that has changed nothing', () => commentDraft.edit(firstComment()), undefined],
])('goes on as a new comment when somebody deletes what it belongs to: %s', async (_, begin, text) => {
  const { project, documentId, written } = await open();
  const { id: commentId } = firstComment();
  const other = await joinColleague(service, project, documentId);
  // Drafts outlive a test.
  commentDraft.write('');
  begin();
  if (text) commentDraft.write(text);
  other.client.publish({ destination: '/deleteComment', headers: { ...other.headers, commentId } });
  await until(() => expect(commentManager.state.comments).toEqual([]));
  expect(commentDraft.state).toMatchObject({ replyTo: undefined, edited: undefined });
  expect(commentDraft.text).toBe(text ?? '');
  if (text) await commentDraft.send();
  expect(written()).toEqual(text ? [text] : []);
});

it('stays when the kernel does not say how the piece is called that it is about', async () => {
  const { written } = await open();
  const before = written();
  await until(() => expect(elementManager.elementList.length).toBeGreaterThan(0));
  selectionManager.addSelectElement(elementManager.elementList[0], true);
  commentDraft.pointAtPiece(true);
  commentDraft.write('太薄');
  service.server.faults.push({ path: '/executeCommands', lost: true });
  await expect(commentDraft.send()).rejects.toThrow('没有得到答复');
  expect([commentDraft.text, written()]).toEqual(['太薄', before]);
});

it('is gone when the user leaves right after sending', async () => {
  const { written, close } = await open();
  commentDraft.write('太薄');
  const sent = commentDraft.send();
  close();
  await sent;
  expect(commentDraft.text).toBe('');
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
});

it('is gone when the comment was sent just before the system ended the app', async () => {
  userSession.end();
  await identityManager.getUserInfo();
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await keepDrafts(project, { '': '太薄', other: '还没发送' });
  const written = newText({ id: '1', nickname: '' }, { text: '太薄', projectId: project, documentId: '' });
  commentsOf(service.data, project).push(newComment(written));
  await open();
  expect(commentDraft.state.texts).toEqual({ '': '', other: '还没发送' });
});

it('stays when the comment was lost, whatever the same user writes on another device', async () => {
  const { project, documentId, written } = await open();
  const other = await joinColleague(service, project, documentId, demoAccount);
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  commentDraft.write('太薄');
  const sent = commentDraft.send();
  const isSettled = vi.fn();
  sent.catch(isSettled);
  await until(() => expect(service.server.faults[0]?.times).toBe(0));
  other.client.publish({ destination: '/createComment', headers: { ...other.headers, text: '太厚' } });
  await until(() => expect(commentManager.state.comments?.[0]?.text).toBe('太厚'));
  expect(isSettled).not.toHaveBeenCalled();
  expect(commentDraft.text).toBe('太薄');
  // Pressed again, the button sends it once more.
  await expect(sent).rejects.toThrow();
  await commentDraft.send();
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
}, 20_000);
