import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, openDocument, phone, tablet, unseen as test } from './app.ts';
import { fingers, taps } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, planarFace, tapPlanarFace } from './tools/openWith.ts';

declare const tools: Tools;

const figureOn = async (page: Page, name: string) =>
  (await page.locator('dl > div', { hasText: name }).first().locator('dd').allTextContents()).join(' ');

test('faces are measured and a body is weighed, in the units behind the figures', async ({ app }) => {
  const page = await openDocument(app, '减速器箱体');
  await page.waitForSelector('[data-testid=model-view] canvas');
  await page.waitForTimeout(1500);
  const touch = await fingers(page);
  const figure = (name: string) => figureOn(page, name);

  await button(page, '测量').tap();
  await page.getByText('选择元素开始测量').waitFor();
  await page.waitForTimeout(500);
  // Two outer walls.
  await touch([[108, 368]], []);
  await page.getByText('面积', { exact: true }).waitFor();
  const wall = Number((await figure('面积')).split(' ')[0]);
  await touch([[301, 362]], []);
  await page.getByText('距离', { exact: true }).first().waitFor();
  expect(await figure('角度')).toBe('90.000 °');
  // Across the rounded corner between them.
  expect(await figure('距离')).toBe(`${(12 * Math.SQRT2).toFixed(3)} mm`);
  await button(page, '关闭').tap();

  await button(page, '测量').tap();
  await page.waitForTimeout(500);
  await touch([[108, 368]], []);
  await button(page, 'mm²').tap();
  await page.getByText('厘米').tap();
  await page.getByText('cm²').waitFor();
  expect(Number((await figure('面积')).split(' ')[0])).toBeCloseTo(wall / 100, 2);

  await button(page, '质量属性').tap();
  await button(page, '选择整个文档').tap();
  await page.getByText('体积').waitFor();
  await expect.poll(() => figure('体积')).toBe('144293.528 mm³');
  expect(await figure('表面积')).toBe('814.111 cm²');

  // The document's own settings are there before they can be changed.
  const saved = { systemOrCustom: 'custom', docLengthUnit: 'm', docLengthPrecision: 3 };
  app.server.faults.push({ path: '/getMassAttributeOption', reply: { code: 200, data: saved }, delay: 1000 });
  await button(page, '设置').tap();
  await page.getByText('质量/剖面属性选项').waitFor();
  await button(page, 'm').waitFor();
  await page.getByText('使用自定义设定').tap();
  await button(page, 'mm³').tap();
  await page.getByText('立方厘米').tap();
  await button(page, '确定').tap();
  await expect.poll(() => figure('体积')).toBe('144.294 cm³');
});

test('a quick finger picks the face that it was aimed at, though a panel moves the model', async ({
  app,
}) => {
  const page = await openWith(app);
  const selected = () => page.evaluate(() => tools.seen().selected);
  const face = await planarFace(page);
  await page.touchscreen.tap(...face);
  await expect.poll(selected).toHaveLength(1);
  const { x = 0, y = 0 } = (await button(page, '测量').boundingBox()) ?? {};
  await taps(page, 250, [x + 20, y + 20], face);
  // The tool begins with what is selected, and a tap there lets go of it.
  await expect.poll(selected).toEqual([]);
});

test('figures follow what a co-editor changes, and none stands beside what it does not belong to', async ({
  app,
}) => {
  const [page, other] = [await openWith(app, tablet), await openWith(app, tablet)];
  await button(page, '质量属性').tap();
  await button(page, '选择整个文档').tap();
  const volume = () => figureOn(page, '体积');
  await expect.poll(volume).toBe('377328.026 mm³');
  await button(page, '关闭').tap();
  await button(page, '质量属性').tap();
  await expect.poll(volume).toBe('377328.026 mm³');

  app.server.faults.push({ path: '/queryCommands', delay: 5000, times: 1 });
  await button(other, '移动面').tap();
  await tapPlanarFace(other);
  await other.getByText('的面[').waitFor();
  await other.getByLabel('Y', { exact: true }).fill('10');
  await other.getByLabel('Y', { exact: true }).press('Enter');
  await button(other, '确认').tap();
  await expect.poll(volume).toBe(' mm³');
  await expect.poll(async () => Number.parseFloat(await volume())).toBeGreaterThan(377_400);

  await button(page, '特征面板').tap();
  await button(page, '实体:1').tap();
  await button(page, '关闭').tap();
  await button(page, '法兰').tap();
  await button(page, '测量').tap();
  const area = () => figureOn(page, '总面积').then(Number.parseFloat);
  await expect.poll(area).toBeGreaterThan(67_400);
  await button(other, '撤销').tap();
  await expect.poll(area).toBe(67_372.981);
});

test('on a phone, what the user begins while comments are open takes their place', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80');
  for (const side of [phone, { width: phone.height, height: phone.width }]) {
    await page.setViewportSize(side);
    await button(page, '注释').tap();
    await page.getByPlaceholder('写注释').waitFor();
    await button(page, '测量').tap();
    await button(page, '关闭').tap();
    await page.getByText('选择元素开始测量').waitFor({ state: 'detached' });
    expect(await page.getByPlaceholder('写注释').count()).toBe(0);
  }
});

test('on an upright phone the tree of the model and the comments take the place of each other', async ({
  app,
}) => {
  const page = await openDocument(app, '法兰盘 DN80');
  const tree = page.getByRole('region', { name: '特征面板' });
  const comments = page.getByRole('region', { name: '注释' });
  for (const [name, shown, hidden] of [
    ['特征面板', tree, comments],
    ['注释', comments, tree],
    ['特征面板', tree, comments],
  ] as const) {
    await button(page, name).tap();
    await shown.waitFor();
    await hidden.waitFor({ state: 'detached' });
  }
});
