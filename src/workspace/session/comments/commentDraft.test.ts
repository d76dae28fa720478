import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { commentsOf, newComment, newText } from '../../../../service/comments.ts';
import { documentsOf } from '../../../../service/documents.ts';
import { demoAccount, type Service } from '../../../../service/main.ts';
import { Refusal } from '../../../../service/model/commands/command.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { userSession } from '../../../common/userSession.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { joinColleague, openSample } from '../joining/testWorkspace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { unanswered } from '../unanswered.ts';
import { selectedPieces, topoIdsOf } from '../view/selectedPieces.ts';
import { currentDraft } from './commentDraft.ts';
import { commentManager } from './commentManager.ts';
import type { Comment, Reply } from './comments.ts';
import { draftsOf, keepDrafts } from './keptDrafts.ts';
import { currentComments } from './projectComments.ts';

let service: Service;
beforeEach(async () => {
  userSession.end();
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
  await currentComments().load();
  const written = () => commentsOf(service.data, opened.project).map(({ text }) => text);
  return { ...opened, written };
}

/** Lets the minutes pass that a change is waited for. */
async function settled(sent: Promise<void>): Promise<void> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let isWaiting = true;
  const end = () => {
    isWaiting = false;
  };
  sent.then(end, end);
  while (isWaiting) await vi.advanceTimersByTimeAsync(500);
}

it('stands in the list at once and comes only once, however late', async () => {
  const { written } = await open();
  service.server.faults.push({ path: '/createComment', delay: 15_000, times: 1 });
  currentDraft().write('太薄');
  const sent = currentDraft().send();
  expect([currentDraft().text, firstComment().text]).toEqual(['', '太薄']);
  await currentDraft().send();
  await settled(sent);
  expect(currentComments().state.comments?.filter(({ text }) => text === '太薄')).toHaveLength(1);
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
});

it('comes back when it was lost, though the same words sent just before have arrived', async () => {
  await open();
  service.server.faults.push({ path: '/createComment', delay: 500, times: 1 });
  const sent = ['太薄', '太薄'].map(text => {
    currentDraft().write(text);
    return currentDraft().send();
  });
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  await sent[0];
  await settled(sent[1] as Promise<void>);
  expect(currentDraft().text).toBe('太薄');
});

it('comes back when it was lost, though the list held the same words and came only later', async () => {
  const { project } = await openSample(service);
  await until(() => expect(service.server.log.join()).toContain('SUBSCRIBE /user/queryCommandResult'));
  const older = newText({ id: '1', nickname: '' }, { text: '太薄', projectId: project, documentId: '' });
  commentsOf(service.data, project).push(newComment(older));
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  currentDraft().write('太薄');
  await settled(currentDraft().send());
  expect(currentDraft().text).toBe('太薄');
});

it('is no news to the user who has resolved it himself and closed the panel', async () => {
  await open();
  await currentComments().resolve(firstComment(), true);
  expect(commentManager.hasNewMessage).toBe(false);
});

it('goes to its own place, though the user writes on before it has arrived', async () => {
  const { written } = await open();
  service.server.faults.push({ path: '/editReply', delay: 1000, times: 1 });
  currentDraft().edit(firstComment().replies[0] as Reply);
  currentDraft().write('太厚');
  const sent = currentDraft().send();
  currentDraft().write('太薄');
  await Promise.all([sent, currentDraft().send()]);
  expect(written()).toContain('太薄');
  expect(currentComments().state.comments?.at(-1)?.replies[0]?.text).toBe('太厚');
});

const firstComment = () => currentComments().state.comments?.[0] as Comment;

it('tells of a deletion that got lost', async () => {
  await open();
  const [answer] = firstComment().replies;
  service.server.faults.push({ path: '/deleteReply', reply: '', times: 1 });
  const sent = currentComments().delete(answer as Reply);
  await settled(sent);
  await expect(sent).rejects.toThrow('没有收到答复');
  expect(firstComment().replies).toHaveLength(1);
});

it('tells at once why the service keeps a comment out, but takes the next one', async () => {
  const { written } = await open();
  vi.spyOn(service.data.keeper, 'keep').mockImplementationOnce(() => {
    throw new Refusal('磁盘已满，更改未保存');
  });
  currentDraft().write('太窄');
  const refused = currentDraft().send();
  currentDraft().write('太薄');
  const start = Date.now();
  await Promise.all([expect(refused).rejects.toThrow('磁盘已满'), currentDraft().send()]);
  expect([currentDraft().text, written().at(-1), Date.now() - start < 5000]).toEqual(['太窄', '太薄', true]);
});

it.each([
  ['a comment is resolved', '/resolveComment', () => currentComments().resolve(firstComment(), true)],
  [
    'an answer is deleted',
    '/deleteReply',
    () => currentComments().delete(firstComment().replies[0] as Reply),
  ],
])('%s though the service needs three seconds', async (_, path, act) => {
  await open();
  service.server.faults.push({ path, delay: 3000 });
  await act();
  const { resolved, replies } = firstComment();
  expect(resolved || replies.length === 0).toBe(true);
});

it.each([
  ['an answer', 'reply', '', '太薄'],
  ['an answer that is still empty, beside a new comment', 'reply', '太薄', ''],
  ['a change of an answer', 'editReply', '', '太薄'],
  ['a change of the comment', 'edit', '', '太薄'],
  ['a change that has changed nothing', 'edit', '', ''],
])('goes on as a new comment when somebody deletes what it belongs to: %s', async (_, act, before, text) => {
  const { project, documentId, written } = await open();
  const { id: commentId, replies } = firstComment();
  const other = await joinColleague(service, project, documentId);
  const draft = currentDraft();
  draft.write(before);
  if (act === 'reply') draft.reply(firstComment());
  else draft.edit(act === 'edit' ? firstComment() : (replies[0] as Reply));
  if (text) draft.write(text);
  other.client.publish({ destination: '/deleteComment', headers: { ...other.headers, commentId } });
  await until(() => expect(currentComments().state.comments).toEqual([]));
  expect(draft.state).toMatchObject({ replyTo: undefined, edited: undefined });
  const left = before + text;
  expect(draft.text).toBe(left);
  if (left) await draft.send();
  expect(written()).toEqual(left ? [left] : []);
});

it('waits until another comment is sent, when somebody deletes what it belongs to', async () => {
  const { project, documentId, written } = await open();
  const { id: commentId } = firstComment();
  const other = await joinColleague(service, project, documentId);
  const draft = currentDraft();
  draft.reply(firstComment());
  draft.write('还没写完');
  draft.reply();
  draft.write('太薄');
  other.client.publish({ destination: '/deleteComment', headers: { ...other.headers, commentId } });
  await until(() => expect(currentComments().state.comments).toEqual([]));
  // A refused text finds its place free.
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  const refused = draft.send();
  await settled(refused);
  await expect(refused).rejects.toThrow();
  vi.useRealTimers();
  expect(draft.text).toBe('太薄');
  await draft.send();
  expect([written(), draft.text]).toEqual([['太薄'], '还没写完']);
});

it('never joins another that he has begun, whatever is deleted and refused', async () => {
  const { project, documentId, written } = await open();
  const { id: commentId } = firstComment();
  const other = await joinColleague(service, project, documentId);
  const draft = currentDraft();
  draft.write('太薄');
  draft.reply(firstComment());
  draft.write('还没写完');
  other.client.publish({ destination: '/deleteComment', headers: { ...other.headers, commentId } });
  await until(() => expect(currentComments().state.comments).toEqual([]));
  expect(draft.text).toBe('还没写完');
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  const refused = draft.send();
  // He goes on before he knows.
  expect(draft.text).toBe('');
  draft.write('太厚');
  await settled(refused);
  await expect(refused).rejects.toThrow();
  vi.useRealTimers();
  const seen = [];
  for (let i = 0; i < 3; i += 1) {
    seen.push(draft.text);
    await draft.send();
  }
  expect(seen).toEqual(['太厚', '太薄', '还没写完']);
  expect([written(), draft.text]).toEqual([seen, '']);
});

it('comes back when it was refused, once the user has left the field free', async () => {
  await open();
  vi.spyOn(service.data.keeper, 'keep').mockImplementationOnce(() => {
    throw new Refusal('磁盘已满，更改未保存');
  });
  const draft = currentDraft();
  draft.write('太窄');
  const refused = draft.send();
  draft.write('太薄');
  await expect(refused).rejects.toThrow('磁盘已满');
  draft.leave();
  expect(draft.text).toBe('太薄');
  draft.write('');
  // He ticks what his next comment is about.
  draft.pointAt([1, '']);
  draft.leave();
  expect(draft.text).toBe('太窄');
});

it('stays when the kernel does not say how the piece is called that it is about', async () => {
  const { written } = await open();
  const before = written();
  await until(() => expect(elementManager.elementList.length).toBeGreaterThan(0));
  const [face, other] = elementManager.elementList.filter(({ type }) => type === ElementType.FACE);
  selectionManager.addSelectElement(face);
  const pieces = selectedPieces();
  currentDraft().pointAt(pieces[0]);
  const names = await topoIdsOf(pieces);
  // As the user whom he follows does.
  selectionManager.addSelectElement(other);
  currentDraft().write('太薄');
  service.server.faults.push({ path: '/executeCommands', lost: true, times: 1 });
  await expect(currentDraft().send()).rejects.toThrow('没有得到答复');
  expect([currentDraft().text, written()]).toEqual(['太薄', before]);
  await currentDraft().send();
  expect([firstComment().elementTopoId]).toEqual(names);
  currentDraft().pointAt([-1, '']);
  currentDraft().write('太厚');
  await expect(currentDraft().send()).rejects.toThrow('可能已被删除');
  expect(currentDraft().text).toBe('太厚');
});

it('is gone when the user leaves right after sending', async () => {
  const { written, close } = await open();
  currentDraft().write('太薄');
  const sent = currentDraft().send();
  close();
  await sent;
  expect(currentDraft().text).toBe('');
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
});

it('is gone when the comment was sent just before the system ended the app', async () => {
  userSession.end();
  await identityManager.getUserInfo();
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await keepDrafts(project, { 'sent 0-0.1 ': '太薄', '': '还没发送' });
  const written = newText({ id: '1', nickname: '' }, { text: '太薄', projectId: project, documentId: '' });
  commentsOf(service.data, project).push(newComment(written));
  await open();
  await until(() => expect(currentDraft().state.texts).toEqual({ 'sent 0-0.1 ': '', '': '还没发送' }));
});

it('comes back when the system ended the app before it arrived, though the user had written the same before', async () => {
  const { project, close } = await open();
  currentDraft().write('太薄');
  await currentDraft().send();
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  currentDraft().write('太薄');
  currentDraft()
    .send()
    .catch(() => {});
  const { texts } = await draftsOf(project);
  close();
  userSession.end();
  await identityManager.getUserInfo();
  await keepDrafts(project, texts);
  await open();
  await until(() => expect(currentDraft().text).toBe('太薄'));
});

it('is there after the system has ended the app, though the user writes on before it has been read', async () => {
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await keepDrafts(project, { '': '还没发送' });
  await open();
  currentDraft().write('太薄');
  await until(() => expect(currentDraft().text).toBe('还没发送\n太薄'));
});

it('is about its piece still when the system has ended the app', async () => {
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const document = documentsOf(service.data, project).find(({ model }) => model === 'flange');
  await keepDrafts(project, { '': '太薄' }, { '': { documentId: document?.id ?? '', name: 'F1' } });
  await open();
  await until(() => expect(currentDraft().text).toBe('太薄'));
  await currentDraft().send();
  expect(firstComment()).toMatchObject({ text: '太薄', elementTopoId: 'F1' });
});

it('arrives though the user leaves before the kernel has said how its piece is called', async () => {
  const { project, close } = await open();
  await until(() => expect(elementManager.elementList.length).toBeGreaterThan(0));
  const face = elementManager.elementList.find(({ type }) => type === ElementType.FACE);
  currentDraft().pointAt([face?.id ?? 0, '']);
  currentDraft().write('太薄');
  service.server.faults.push({ path: '/executeCommands', delay: 700, times: 1 });
  const sent = currentDraft().send();
  await unanswered.settled();
  close();
  await sent;
  const told = commentsOf(service.data, project).find(({ text }) => text === '太薄');
  expect(told?.elementTopoId).toBeTruthy();
});

it('stays about its piece when the document is loaded anew, and is about none in another document', async () => {
  const { project, close } = await open();
  await until(() => expect(elementManager.elementList.length).toBeGreaterThan(0));
  const face = elementManager.elementList.find(({ type }) => type === ElementType.FACE);
  currentDraft().pointAt([face?.id ?? 0, '']);
  currentDraft().write('太薄');
  const names = await topoIdsOf([[face?.id ?? 0, '']]);
  close();
  const other = await openSample(service, 'housing');
  expect(currentDraft().subject).toBeUndefined();
  other.close();
  await open();
  await until(() => expect(projectAccessController.isWritable()).toBe(true));
  await currentDraft().send();
  const told = commentsOf(service.data, project).find(({ text }) => text === '太薄');
  expect([told?.elementTopoId]).toEqual(names);
});

it('asks for its piece again when that was picked on a silent line, and the document was loaded anew', async () => {
  const { close } = await open();
  await until(() => expect(elementManager.elementList.length).toBeGreaterThan(0));
  const face = () => elementManager.elementList.find(({ type }) => type === ElementType.FACE)?.id ?? 0;
  service.server.faults.push({ path: '/executeCommands', lost: true, times: 1 });
  currentDraft().pointAt([face(), '']);
  currentDraft().write('太薄');
  close();
  await open();
  await until(() => expect(projectAccessController.isWritable()).toBe(true));
  await expect(currentDraft().send()).rejects.toThrow('请重新选中该对象');
  await until(() => expect(face()).not.toBe(0));
  currentDraft().pointAt([face(), '']);
  await currentDraft().send();
  expect(firstComment()).toMatchObject({ text: '太薄', elementTopoId: expect.stringMatching(/./) });
});

it('stays when the comment was lost, whatever the same user writes on another device', async () => {
  const { project, documentId, written } = await open();
  const other = await joinColleague(service, project, documentId, demoAccount);
  service.server.faults.push({ path: '/createComment', reply: '', times: 1 });
  currentDraft().write('太薄');
  const sent = currentDraft().send();
  const isSettled = vi.fn();
  sent.catch(isSettled);
  await until(() => expect(service.server.faults[0]?.times).toBe(0));
  other.client.publish({ destination: '/createComment', headers: { ...other.headers, text: '太厚' } });
  await until(() => expect(currentComments().state.comments?.[0]?.text).toBe('太厚'));
  expect(isSettled).not.toHaveBeenCalled();
  await settled(sent);
  vi.useRealTimers();
  // Pressed again, the button sends it once more.
  expect(currentDraft().text).toBe('太薄');
  await currentDraft().send();
  expect(written().filter(text => text === '太薄')).toHaveLength(1);
});

it.each([
  ['an answer', 'reply'],
  ['a change', 'edit'],
] as const)('comes back when the comment was deleted while nobody told this user: %s', async (_, act) => {
  const { project } = await open();
  commentsOf(service.data, project).length = 0;
  const draft = currentDraft();
  draft[act](firstComment());
  draft.write('太薄');
  await expect(draft.send()).rejects.toThrow('该注释已被删除');
  expect([draft.text, draft.state.replyTo, draft.state.edited]).toEqual(['太薄', undefined, undefined]);
});
