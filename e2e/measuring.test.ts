import { expect } from 'vitest';
import { addressOf, button, phone, signedIn, test } from './app.ts';
import { fingers } from './fingers.ts';

test('faces are measured and a body is weighed, in the units behind the figures', async ({ app }) => {
  const page = await signedIn(app);
  const post = (lengthUnit: string) =>
    page.evaluate(
      unit =>
        fetch('/prod/setunits', {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify({ lengthUnit: unit }),
        }).then(reply => reply.text()),
      lengthUnit,
    );
  await page.goto(addressOf(app, '减速器箱体'));
  await page.waitForSelector('[data-testid=model-view] canvas');
  await page.waitForTimeout(1500);
  const touch = await fingers(page);
  const figure = async (name: string) =>
    (await page.locator('dl > div', { hasText: name }).first().locator('dd').allTextContents()).join(' ');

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

  await post('centimeter');
  await button(page, '测量').tap();
  await page.waitForTimeout(500);
  await touch([[108, 368]], []);
  await page.getByText('cm²').waitFor();
  expect(Number((await figure('面积')).split(' ')[0])).toBeCloseTo(wall / 100, 2);

  await button(page, '质量属性').tap();
  await button(page, '选择整个文档').tap();
  await page.getByText('体积').waitFor();
  await expect.poll(() => figure('体积')).toBe('144293.528 mm³');
  expect(await figure('表面积')).toBe('814.111 cm²');

  await button(page, '设置').tap();
  await page.getByText('使用自定义设定').tap();
  await button(page, 'mm³').tap();
  await page.getByText('立方厘米').tap();
  await button(page, '确定').tap();
  await expect.poll(() => figure('体积')).toBe('144.294 cm³');
});

test('on a phone, what the user begins while comments are open takes their place', async ({ app }) => {
  const page = await signedIn(app);
  await page.goto(addressOf(app, '法兰盘 DN80'));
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
