import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { colleagueAccount, demoAccount } from '../service/main.ts';
import { Refusal } from '../service/model/commands/command.ts';
import { seal } from '../service/model/messages/writer.ts';
import { share } from '../service/sharing.ts';
import {
  type App,
  addressOf,
  beforeAnswer,
  button,
  openDocument,
  phone,
  signedIn,
  soon,
  tablet,
  unseen as test,
} from './app.ts';
import { doubleTap, fingers, nextPicture, pressedAfterChange } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, planarFace, tapPlanarFace } from './tools/openWith.ts';
import { bar, slide } from './tools/sketching.ts';

declare const tools: Tools;

const seen = (page: Page) => page.evaluate(() => tools.seen());
const turn = async (page: Page) => (await fingers(page))([[100, 300]], [[150, 320]], [[200, 340]], []);

/** The same part, for somebody else with whom its owner shares it. */
async function openAsColleague(app: App) {
  const { data } = app;
  const project = data.projects.find(({ ownerId }) => ownerId === demoAccount.id);
  if (!project) throw new Error('no project');
  share(data, project, colleagueAccount, { permission: 'Write', accessRights: ['Comment'] });
  data.sessions.set('colleague', colleagueAccount.id);
  const path = addressOf(app, '法兰盘 DN80').slice(app.address.length);
  const page = await app.open(tablet, path, 'colleague');
  await button(page, '移动面').waitFor();
  return { page, path, project };
}

test('a follower sees what the other turns, selects and restyles, until one of them goes', {
  timeout: 300_000,
}, async ({ app }) => {
  const [follower, shown] = [await openWith(app), await openWith(app, tablet)];
  const banner = follower.getByText('单击此处即可退出');
  const follow = async () => {
    await button(follower, '协同人员').tap();
    await button(follower, '跟随').tap();
    await banner.waitFor();
  };
  const same = () => soon(async () => expect(await seen(follower)).toEqual(await seen(shown)));
  await button(shown, '移动面').tap();
  await tapPlanarFace(shown);
  await shown.getByText('的面[').waitFor();
  await shown.getByLabel('Y', { exact: true }).fill('5');
  await shown.getByLabel('Y', { exact: true }).press('Enter');
  await follow();
  await soon(async () => expect(await follower.evaluate(() => tools.previewHeight())).toBeGreaterThan(0));
  await button(shown, '取消').tap();
  const before = await seen(shown);
  await turn(shown);
  expect((await seen(shown)).from).not.toEqual(before.from);
  await same();
  await tapPlanarFace(shown);
  await button(shown, '显示方式').tap();
  await shown.getByText('半透明').tap();
  await soon(async () => expect((await seen(shown)).selected).toHaveLength(1));
  await same();

  await turn(follower);
  await same();
  const told = app.server.log.length;
  await follower.waitForTimeout(1000);
  expect(app.server.log.slice(told)).toEqual([]);

  await shown.reload();
  await banner.waitFor({ state: 'detached' });
  const left = await seen(follower);
  await turn(follower);
  expect((await seen(follower)).from).not.toEqual(left.from);
  await follow();
  // He does something of his own, or he follows.
  await button(follower, '测量').tap();
  await banner.waitFor({ state: 'detached' });
  await follow();
  expect(await button(follower, '测量').getAttribute('aria-pressed')).toBe('false');
  await follower.goto('about:blank');
  await shown.getByText('停止跟随您的操作').waitFor();
});

test('what somebody is typing survives the comment of another, an answer to it, and a comment that was refused', async ({
  app,
}) => {
  // The kernel doesn't know scans, but people comment on them.
  const open = async (size?: typeof tablet) => {
    const page = await openDocument(app, '花瓶 扫描件', size);
    await button(page, '注释').tap();
    return page;
  };
  const [writer, other] = [await open(), await open(tablet)];
  const field = writer.getByPlaceholder('写注释');
  await field.fill('还没写完');
  await other.getByPlaceholder('写注释').fill('C:\\new');
  for (const key of ['Enter', '第', '二', '行', 'Control+Enter'])
    await (key.length > 1 ? other.keyboard.press(key) : other.keyboard.insertText(key));
  await writer.getByText('C:\\new\n第二行').tap();
  await writer.getByPlaceholder('回复@').fill('好');
  app.server.faults.push({ path: '/createReply', delay: 1000, times: 1 });
  await button(writer, '发送').tap();
  // Nothing moves when the answer has arrived, so no finger has to wait.
  const answer = writer.getByRole('listitem').filter({ hasText: '：好' });
  expect(await answer.evaluate(pressedAfterChange)).toContain('：好');
  await other.getByText('：好').waitFor();
  await soon(async () => expect(await field.inputValue()).toBe('还没写完'));
  await button(writer.getByRole('listitem').filter({ hasText: '：好' }), '编辑').tap();
  await writer.getByPlaceholder('写注释').fill('很好');
  await button(writer, '发送').tap();
  await other.getByText('：很好').waitFor();
  await soon(async () => expect(await field.inputValue()).toBe('还没写完'));
  // A change that changes nothing sends nothing, however hasty the finger, and its button closes it again.
  const change = button(writer.getByRole('listitem').filter({ hasText: '：很好' }), '编辑');
  for (const end of [button(writer, '发送'), change]) {
    await change.tap();
    await soon(async () => expect(await field.inputValue()).toBe('很好'));
    // The next tap is another one, and no second half of the last.
    await writer.waitForTimeout(400);
    await doubleTap(writer, end);
    await soon(async () => expect(await field.inputValue()).toBe('还没写完'));
  }

  vi.spyOn(app.data.keeper, 'keep').mockImplementationOnce(() => {
    throw new Refusal('磁盘已满');
  });
  await button(writer, '发送').tap();
  await writer.getByText('磁盘已满').waitFor();
  await button(writer, '发送').tap();
  await other.getByText('还没写完').waitFor();
  await soon(async () => expect(await field.inputValue()).toBe(''));

  // When the question is deleted, its answer goes on as a comment. A finger that was about to send it doesn't send that.
  const question = (page: Page) => page.getByRole('article').filter({ hasText: '还没写完' });
  await button(question(writer), '回复').tap();
  await writer.getByPlaceholder('回复@').fill('好');
  const pressed = button(writer, '发送').evaluate(pressedAfterChange);
  await button(question(other), '删除注释').tap();
  await button(other, '确定').tap();
  expect(await pressed).toBeUndefined();
});

test('views that two people save have two names, and a list that is open shows both', async ({ app }) => {
  const pages = [
    await openDocument(app, '法兰盘 DN80'),
    await openDocument(app, '法兰盘 DN80', tablet),
  ] as const;
  for (const page of pages) await button(page, '视图').waitFor();
  for (const [place, page] of pages.entries()) {
    await button(page, '视图').tap();
    await button(page, '保存当前视图').tap();
    await page.getByText(`视图${place + 1}保存成功`).waitFor();
  }
  const [first] = pages;
  let pressed: Promise<unknown> | undefined;
  await beforeAnswer(first, '/customView', async () => {
    const row = await button(first, '上视图').elementHandle();
    pressed = row?.evaluate(pressedAfterChange);
    await nextPicture(first);
  });
  await button(first, '视图').tap();
  await soon(() => expect(pressed).toBeDefined());
  // A finger that is on its way while the rows move presses none.
  expect(await pressed).toBeUndefined();
  await button(first, '视图1').waitFor();
  await button(first, '视图2').tap();
  await button(first, '视图').tap();
  await soon(async () =>
    expect(await first.locator('[data-chosen=true]').allTextContents()).toEqual(['视图2']),
  );
});

test('a comment leads back to the piece of the model that it is about', async ({ app }) => {
  const page = await openWith(app);
  const face = await page.waitForFunction(() => tools.planarFace());
  await page.touchscreen.tap(...((await face.jsonValue()) ?? [0, 0]));
  await soon(async () => expect((await seen(page)).selected).toHaveLength(1));
  const { selected } = await seen(page);
  await button(page, '注释').tap();
  await page.getByPlaceholder('写注释').fill('这个面要磨');
  await page.getByText('关于选中的对象').tap();
  await button(page, '发送').tap();
  await button(page, '定位').waitFor();
  await page.reload();
  await button(page, '注释').tap();
  await button(page, '定位').tap();
  await soon(async () => expect((await seen(page)).selected).toEqual(selected));

  // A tool that was begun before the answer takes what the user picks for it, and nothing else.
  const beside = await openWith(app, tablet);
  app.server.faults.push({ path: '/executeCommands', delay: 1500 });
  await button(beside, '注释').tap();
  await button(beside, '定位').tap();
  await button(beside, '测量').tap();
  await beside.waitForTimeout(2500);
  expect((await seen(beside)).selected).toEqual([]);
});

test('a comment keeps its piece, whatever is picked for a tool or in the tree', async ({ app }) => {
  const page = await openWith(app, tablet);
  const pick = async (kind: 'PLANE' | 'CYLINDER') => {
    await planarFace(page);
    await page.touchscreen.tap(...((await page.evaluate(kind => tools.face(kind), kind)) ?? [0, 0]));
  };
  const isSelected = (check: (selected: unknown[]) => void) =>
    soon(async () => check((await seen(page)).selected));
  const begin = async (text: string, kind: 'PLANE' | 'CYLINDER') => {
    await pick(kind);
    await isSelected(selected => expect(selected).toHaveLength(1));
    await page.getByPlaceholder('写注释').fill(text);
    await page.getByText('关于选中的对象').tap();
    return (await seen(page)).selected;
  };
  const selectNothing = async () => {
    await page.touchscreen.tap(30, 690);
    await isSelected(selected => expect(selected).toEqual([]));
  };
  const locate = (text: string) => button(page.getByRole('article').filter({ hasText: text }), '定位').tap();
  await button(page, '注释').tap();
  const plane = await begin('太薄', 'PLANE');
  await selectNothing();
  await button(page, '移动面').tap();
  await pick('CYLINDER');
  await isSelected(selected => expect(selected).toHaveLength(1));
  await button(page, '取消').tap();
  await isSelected(selected => expect(selected).toEqual([]));
  await button(page, '发送').tap();
  await locate('太薄');
  await isSelected(selected => expect(selected).toEqual(plane));

  await selectNothing();
  const cylinder = await begin('太厚', 'CYLINDER');
  await selectNothing();
  await button(page, '特征面板').tap();
  await button(page, '实体:1').tap();
  await button(page, '法兰').tap();
  await isSelected(({ length }) => expect(length).toBeGreaterThan(1));
  await button(page, '发送').tap();
  await locate('太厚');
  await isSelected(selected => expect(selected).toEqual(cylinder));

  // Of two pieces that are looked for at once the last is shown.
  await button(page, '特征面板').tap();
  await selectNothing();
  app.server.faults.push({ path: '/executeCommands', delay: 1000, times: 1 });
  await locate('太厚');
  await locate('太薄');
  await isSelected(selected => expect(selected).toEqual(plane));
});

test('a comment stays about what its author has picked, whatever the user selects or hides whom he follows', async ({
  app,
}) => {
  const [own, other] = [await openWith(app, tablet), await openWith(app, tablet)];
  const selected = async (page: Page) => (await seen(page)).selected;
  const pick = async (page: Page, kind: 'PLANE' | 'CYLINDER') => {
    const before = await selected(page);
    await page.touchscreen.tap(...((await page.evaluate(kind => tools.face(kind), kind)) ?? [0, 0]));
    await soon(async () => expect(await selected(page)).not.toEqual(before));
    return selected(page);
  };
  const isShown = (pieces: unknown) => soon(async () => expect(await selected(own)).toEqual(pieces));
  const write = async (text: string) => {
    await own.getByPlaceholder('写注释').fill(text);
    await own.getByText('关于选中的对象').tap();
  };
  const locate = (text: string) =>
    button(own.getByRole('article').filter({ hasText: text }), '定位').tap({ timeout: 20_000 });
  await button(own, '协同人员').tap();
  await button(own, '跟随').tap();
  await button(own, '注释').tap();
  const cylinder = await pick(other, 'CYLINDER');
  await isShown(cylinder);
  await write('太薄');
  const plane = await pick(own, 'PLANE');
  await own.getByText('关于选中的对象').tap();
  await other.touchscreen.tap(30, 400);
  await isShown([]);
  await pick(other, 'CYLINDER');
  await isShown(cylinder);
  await button(own, '发送').tap();
  await locate('太薄');
  await isShown(plane);

  await write('太厚');
  await button(other, '特征面板').tap();
  await button(other, '实体:1').tap();
  await button(other, '隐藏 法兰').tap();
  await isShown([]);
  await button(own, '发送').tap();
  await locate('太厚');
  await own.getByText('该对象已隐藏').waitFor();
});

test('a saved version is sent once, and then shown from what the device has kept', async ({ app }) => {
  const page = await openWith(app);
  const features = () => page.evaluate(() => tools.features());
  const before = await features();
  const show = async () => {
    await page.evaluate(() => tools.showSaved());
    await soon(async () => expect(await features()).toEqual(before));
  };
  await show();
  await page.waitForFunction(
    () =>
      new Promise<boolean>(resolve => {
        const opened = indexedDB.open('localDB');
        opened.onsuccess = () => {
          const rows = opened.result.transaction('documents').objectStore('documents').count();
          rows.onsuccess = () => resolve(rows.result > 0);
          opened.result.close();
        };
      }),
  );
  app.server.faults.push({ path: '/loadDocument', reply: seal(Buffer.of()) });
  await show();
});

test('whoever loses a right or the document while he works is told, and sees no more than he may', async ({
  app,
}) => {
  const { data } = app;
  const { page, path, project } = await openAsColleague(app);
  for (const name of ['剖视图', '右视基准面', '确认']) await button(page, name).tap();

  const owner = await signedIn(app);
  const post = (to: string, form: Record<string, string>) =>
    owner.evaluate(([address, body]) => fetch(address, { method: 'POST', body: new URLSearchParams(body) }), [
      `/prod/${to}`,
      form,
    ] as const);
  const { id: projectId } = project;
  await post('shareProject', { projectId, targets: colleagueAccount.username, permission: 'Read' });
  await page.getByText('您的权限已更改').waitFor();
  await button(page, '移动面').waitFor({ state: 'detached' });
  await page.getByTestId('model-view').waitFor();
  // He can't cut any more, but he can look at the whole model again.
  await button(page, '剖视图').tap();
  await button(page, '显示方式').waitFor();

  const documentId = path.split('/').at(-1) ?? '';
  await post('document/rename', { documentId, documentName: '端盖' });
  await page.getByText('端盖').first().waitFor();
  await post('deleteDocument', { documentIds: documentId });
  await page.getByText('该文档已被删除').waitFor();
  await page.getByText('该文档不存在').waitFor();
  await page.getByTestId('model-view').waitFor({ state: 'detached' });
  await owner.goto(`${app.address}/guide/guide.html`);
  await owner.getByText('文档回收站').click();
  await button(owner, '恢复').click();
  await owner.getByText('没有已删除的文档').waitFor();
  await button(page, '刷新页面').click();
  await page.getByTestId('model-view').waitFor();

  const { targetId = '' } = data.shares.find(({ itemId }) => itemId === projectId) ?? {};
  await post('deleteAccessRight', { targetId });
  await page.getByText('没有权限').waitFor();
  expect(await page.getByTestId('model-view').count()).toBe(0);
});

test('whoever takes back or makes again what all have done together is told of it, and so are the others', {
  timeout: 300_000,
}, async ({ app }) => {
  const own = await openWith(app, phone);
  const moveFace = async (page: Page) => {
    await button(page, '移动面').tap();
    await tapPlanarFace(page);
    await page.getByText('的面[').waitFor();
    await page.getByLabel('Y', { exact: true }).fill('5');
    await page.getByLabel('Y', { exact: true }).press('Enter');
    await button(page, '确认').tap();
  };
  const last = async (page: Page) => (await page.evaluate(() => tools.features())).at(-1);
  await moveFace(own);
  await soon(async () => expect(await last(own)).toBe('移动面1'));
  await button(own, '撤销').tap();
  await soon(async () => expect(await last(own)).not.toBe('移动面1'));
  await button(own, '重做').tap();
  await soon(async () => expect(await last(own)).toBe('移动面1'));
  // Whoever has always been alone sees what he does.
  expect(await own.getByText('已重做移动面1').count()).toBe(0);

  const { page: other } = await openAsColleague(app);
  const hasLast = (name: string) =>
    soon(async () => {
      for (const page of [own, other]) expect(await last(page)).toBe(name);
    });
  /** The user of the first page takes a step, and both read of it. */
  const step = (way: '撤销' | '重做', name: string) =>
    Promise.all([
      other.getByText(`林工${way}了${name}`, { exact: true }).waitFor(),
      own.getByText(`已${way}${name}`, { exact: true }).waitFor(),
      button(own, way).tap(),
    ]);

  await hasLast('移动面1');
  // The colleague is quicker than the undo, which was meant for the user's own step.
  app.server.faults.push({ path: 'AndBroadcast', delay: 8000, times: 1 });
  const undone = step('撤销', '移动面2');
  await soon(() => expect(app.server.faults[0]?.times).toBe(0));
  await moveFace(other);
  await undone;
  await hasLast('移动面1');
  await step('重做', '移动面2');
  await step('撤销', '移动面2');
  await step('撤销', '移动面1');

  await button(other, '草图').tap();
  await button(other, '上视基准面').tap();
  await bar(other).waitFor();
  await button(other, '中心圆').tap();
  await slide(other, [300, 300]);
  await slide(other, [340, 300]);
  await soon(async () => expect(await other.evaluate(() => tools.circles())).toHaveLength(1));
  await button(other, '完成草图').tap();
  await hasLast('草图1');
  await step('撤销', '草图1');
  await bar(own).waitFor();
  await step('重做', '草图1');
  await hasLast('草图1');

  await button(other, '特征面板').tap();
  await button(other, '隐藏 实体:1').tap();
  await own.getByText('隐藏全部实体').waitFor();
  await other.close();
  await button(own, '协同人员').waitFor({ state: 'detached' });
  await button(own, '撤销').tap();
  await own.getByText('已撤销上一步').waitFor();
});
