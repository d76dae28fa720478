import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { flange } from '../service/model/samples/flange.ts';
import { type App, button, openDocument, soon, tablet, seen as test } from './app.ts';
import { doubleTap } from './fingers.ts';
import { difference } from './pictures.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';

declare const tools: Tools;

/** A second tap within less than this belongs to a double tap, which counts once. */
const aWhile = 350;

const row = (page: Page, name: string) => page.getByRole('button', { name, exact: true, pressed: true });
const hidden = (page: Page, name: string) =>
  page.locator('li[data-hidden=true]', { has: button(page, name) });

test('a body and its row select each other; whoever hides it hides it for all, and for good', async ({
  app,
}) => {
  const [page, other] = [await openWith(app, tablet), await openWith(app, tablet)];
  for (const each of [page, other]) {
    await button(each, '特征面板').tap();
    await button(each, '实体:1').tap();
  }
  await tapPlanarFace(page);
  await row(page, '法兰').waitFor();
  await row(page, '法兰').tap();
  const selected = async () => (await page.evaluate(() => tools.seen())).selected.length;
  await soon(async () => expect(await selected()).toBe(0));
  // Whoever touches a face of the whole body means that alone, also while he measures.
  for (const isMeasuring of [true, false]) {
    await page.waitForTimeout(aWhile);
    await button(page, '法兰').tap();
    await soon(async () => expect(await selected()).toBeGreaterThan(9));
    if (isMeasuring) await button(page, '测量').tap();
    await tapPlanarFace(page);
    await soon(async () => expect(await selected()).toBe(1));
    if (isMeasuring) await button(page, '关闭').tap();
  }

  await doubleTap(page, button(page, '隐藏 法兰'));
  await hidden(other, '法兰').waitFor();
  await other.getByText('隐藏法兰').waitFor();
  expect(await other.evaluate(() => tools.planarFace())).toBeUndefined();
  await other.reload();
  await button(other, '特征面板').tap();
  await button(other, '显示 实体:1').tap();
  await hidden(page, '法兰').waitFor({ state: 'detached' });
  await button(page, '隐藏 法兰').waitFor();
});

async function openAssembly(app: App, name = '法兰连接组件'): Promise<Page> {
  const page = await openDocument(app, name, tablet);
  await button(page, '装配面板').tap();
  await page.waitForTimeout(1500);
  return page;
}

test('a bolt that is selected in the list is found behind all that hides it', async ({ app }) => {
  const page = await openAssembly(app);
  await button(page, '展开 螺栓组').tap();
  /** In the neck of the flange. */
  const clip = { x: 600, y: 300, width: 150, height: 50 };
  const before = await page.screenshot({ clip });
  const changed = async () => difference(before, await page.screenshot({ clip })).count;
  const icon = button(page, '螺栓-3').locator('img');
  const place = await icon.boundingBox();
  await button(page, '螺栓-3').tap();
  await expect.poll(changed).toBeGreaterThan(200);
  // The buttons that the row has now take their room from the name alone.
  await button(page, '透明 螺栓-3').waitFor();
  expect(await icon.boundingBox()).toEqual(place);
  await button(page, '透明 螺栓-3').tap();
  await button(page, '不透明 螺栓-3').waitFor();
  await expect.poll(changed).toBeGreaterThan(200);
  await button(page, '螺栓-3').tap();
  await expect.poll(changed).toBe(0);
});

test('an instance shows what its part has besides the body, as the switches below its row say', async ({
  app,
}) => {
  const page = await openAssembly(app, '管道视镜');
  await button(page, '展开 镜筒组件').tap();
  await button(page, '指示叶轮').tap();
  const picture = () => page.screenshot({ clip: { x: 560, y: 330, width: 180, height: 170 } });
  const before = await picture();
  const changed = async () => difference(before, await picture()).count;
  const isOn = (name: string) => button(page, name).getAttribute('aria-pressed');
  for (const name of ['标注', '草图', '基准面', '基准线']) {
    const first = await isOn(name);
    await doubleTap(page, button(page, name));
    await expect.poll(changed).toBeGreaterThan(0);
    expect(await isOn(name)).not.toBe(first);
    await page.waitForTimeout(aWhile);
    await button(page, name).tap();
    await expect.poll(changed).toBe(0);
  }
  await button(page, '指示叶轮').tap();
  // Its note stands there, over the glass.
  await page.touchscreen.tap(684, 476);
  await row(page, '指示叶轮').waitFor();
});

test('an instance is seen through, hidden with all that sits in it, and shown again', async ({ app }) => {
  const page = await openAssembly(app);
  const picture = () => page.screenshot({ clip: { x: 400, y: 110, width: 620, height: 620 } });
  const before = await picture();
  const changed = async () => difference(before, await picture()).count;

  await button(page, '法兰-1').tap();
  await button(page, '透明 法兰-1').tap();
  await button(page, '法兰-1').tap();
  await expect.poll(changed).toBeGreaterThan(1000);
  await button(page, '法兰-1').tap();
  await button(page, '不透明 法兰-1').tap();
  await button(page, '法兰-1').tap();
  await expect.poll(changed).toBe(0);

  await button(page, '展开 螺栓组').tap();
  await button(page, '螺栓组').tap();
  await row(page, '螺栓-1').waitFor();
  await button(page, '隐藏 螺栓组').tap();
  await hidden(page, '螺栓-1').waitFor();
  await page.waitForTimeout(aWhile);
  await button(page, '显示 螺栓组').tap();
  await button(page, '螺栓组').tap();
  await expect.poll(changed).toBe(0);

  // The kernel answers the first of two changes when the second has long been made.
  const path = '/executeCommandsAndBroadcast';
  app.server.faults.push({ path, delay: 500, times: 1 }, { path, delay: 60_000, times: 1 });
  await button(page, '法兰-1').tap();
  await button(page, '隐藏 法兰-1').tap();
  await page.waitForTimeout(aWhile);
  await button(page, '显示 法兰-1').tap();
  await page.waitForTimeout(1000);
  await button(page, '隐藏 法兰-1').waitFor();
});

test('on a tablet that is turned upright, list and panel leave the model most of the width', async ({
  app,
}) => {
  const page = await openAssembly(app);
  await button(page, '剖视图').tap();
  await page.setViewportSize({ width: tablet.height, height: tablet.width });
  const width = async () => (await page.getByTestId('model-view').boundingBox())?.width;
  await expect.poll(width).toBeGreaterThan(tablet.height / 2);
  await button(page, '确认').waitFor();
});

test('a long name in the list breaks between words, and keeps its end where it is cut', async ({ app }) => {
  const feature = flange.features[0] ?? { name: '' };
  const { name } = feature;
  onTestFinished(() => void Object.assign(feature, { name }));
  Object.assign(feature, { name: 'GB/T 5783-2016 hexagon head bolt M12x40' });
  const page = await openDocument(app, '法兰盘 DN80');
  await button(page, '特征面板').tap();
  const text = button(page, feature.name).locator('[data-end]');
  await soon(async () => expect(await text.textContent()).toMatch(/^GB\/T 5783-2016 hex.*…\W?t M12x40$/));
  const brokenWords = await text.evaluate(({ firstChild, textContent }) =>
    [...(textContent ?? '').matchAll(/\S+/g)].filter(({ 0: word, index }) => {
      const range = document.createRange();
      if (firstChild) range.setStart(firstChild, index);
      if (firstChild) range.setEnd(firstChild, index + word.length);
      return range.getClientRects().length > 1;
    }),
  );
  expect(brokenWords).toEqual([]);
});
