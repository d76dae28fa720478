import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { type App, button, seen, soon, tablet, unseen as test } from './app.ts';
import { difference } from './pictures.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, planarFace, tapPlanarFace } from './tools/openWith.ts';
import { slide } from './tools/sketching.ts';

declare const tools: Tools;

const start = async (page: Page) => {
  await page.evaluate(() => tools.start());
  await panel(page).waitFor();
};
const pickFace = async (page: Page) => {
  await tapPlanarFace(page);
  await panel(page).getByText('的面[').waitFor();
};
const panel = (page: Page) => page.getByRole('region', { name: '基准面' });
const features = (page: Page) => page.evaluate(() => tools.features());
const sent = (app: App, destination: string) =>
  app.server.log.filter(line => line === `SEND ${destination}`).length;

test('what a tool makes, and its undoing, reaches the co-editor too', async ({ app }) => {
  const [page, other] = [await openWith(app), await openWith(app, tablet)];
  const before = await features(other);
  await start(page);
  await other.getByText('正在创建基准面').waitFor();
  expect(await button(page, '确认').isDisabled()).toBe(true);
  await pickFace(page);
  await button(page, '确认').tap();
  expect(await panel(page).count()).toBe(0);
  const both = async (expected: string[]) => {
    for (const one of [page, other]) await soon(async () => expect(await features(one)).toEqual(expected));
  };
  await both([...before, '基准面1']);
  await button(page, '撤销').tap();
  await both(before);
  await button(other, '重做').tap();
  await both([...before, '基准面1']);
  await soon(() =>
    expect(app.data.savedChanges.map(change => change.operationType)).toEqual([
      'CreateFeature',
      'Undo',
      'Redo',
    ]),
  );
});

test('a distance is dragged away from the face that was picked', async ({ app }) => {
  const page = await openWith(app);
  await start(page);
  await pickFace(page);
  const [x, y] = await page.evaluate(() => tools.grip());
  await slide(page, [x, y], [x, y - 20], [x, y - 50]);
  const distance = panel(page).getByRole('textbox', { name: '距离' });
  await soon(async () => expect(Number(await distance.inputValue())).toBeGreaterThan(30));
});

test('whoever says no to what a tool asks finds it as he left it', async ({ app }) => {
  const page = await openWith(app);
  const before = await features(page);
  await page.evaluate(() => tools.start('DatumLine'));
  await pickFace(page);
  const question = page.getByRole('dialog', { name: '警告' });
  // The second one lies around the question.
  for (const no of ['取消', '关闭']) {
    await button(panel(page), '确认').tap();
    await button(question, no).tap({ position: { x: 5, y: 5 } });
    await question.waitFor({ state: 'detached' });
    expect(await panel(page).getByText('的面[').count()).toBe(1);
  }
  expect(await features(page)).toEqual(before);
  await button(panel(page), '确认').tap();
  await button(question, '确定').tap();
  await soon(async () => expect(await features(page)).toEqual([...before, '基准面1']));
  expect(await panel(page).count()).toBe(0);
});

test('a kernel that takes its time shows that it works', async ({ app }) => {
  const page = await openWith(app);
  const sign = page.getByText('正在处理');
  app.server.faults.push({ path: 'AndBroadcast', delay: 3000, times: 1 });
  await button(page, '撤销').tap();
  await sign.waitFor();
  await page.getByText('没有可撤销的操作').waitFor();
  expect(await sign.count()).toBe(0);
});

test('a co-editor who ends his command leaves this one alone', async ({ app }) => {
  const [page, other] = [await openWith(app), await openWith(app, tablet)];
  await start(page);
  await start(other);
  await button(other, '取消').tap();
  await page.getByText('退出基准面').waitFor();
  expect(await panel(page).count()).toBe(1);
  expect(sent(app, '/syncCreatingCommand')).toBe(3);
});

test('a tool that was left ten times leaves nothing behind, nor does its late preview', async ({ app }) => {
  app.server.faults.push({ path: '/executeCommands', delay: 400 });
  const page = await openWith(app);
  const leave = async () => {
    await start(page);
    await pickFace(page);
    await button(page, '取消').tap();
    await page.waitForTimeout(700);
    return page.evaluate(() => tools.counts());
  };
  const first = await leave();
  for (let i = 0; i < 9; i += 1) expect(await leave()).toEqual(first);
});

seen('a mouse lights the face that a click would pick, and no other', async ({ app }) => {
  const page = await openWith(app, tablet);
  await start(page);
  const [x, y] = await planarFace(page);
  const clip = (await page.getByTestId('model-view').boundingBox()) ?? undefined;
  const before = await page.screenshot({ clip });
  const changed = async () => difference(before, await page.screenshot({ clip })).count;
  await page.mouse.move(x, y);
  await soon(async () => expect(await changed()).toBeGreaterThan(1000));
  await page.mouse.move(...((await page.evaluate(() => tools.face('CYLINDER'))) ?? [0, 0]));
  await soon(async () => expect(await changed()).toBe(0));
});
