import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { commentsOf, newComment, newText } from '../../../../service/comments.ts';
import { demoAccount, type Service } from '../../../../service/main.ts';
import { Refusal } from '../../../../service/model/command.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { userSession } from '../../../common/userSession.ts';
import { joinColleague, openSample } from '../hub/testWorkspace.ts';
import { commentDraft } from './commentDraft.ts';
import { commentHub } from './commentHub.ts';
import { commentManager } from './commentManager.ts';
import type { Reply } from './comments.ts';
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

it('tells of a deletion that got lost', async () => {
  await open();
  const answer = commentManager.state.comments?.[0]?.replies[0];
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
