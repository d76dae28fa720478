import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, test } from './app.ts';
import type { Tools } from './tools/main.tsx';
import { type Place, sketchWith, slide, soon } from './tools/sketching.ts';

declare const tools: Tools;

const drawn = (page: Page) => page.evaluate(() => tools.drawn());
const lines = (page: Page) => page.evaluate(() => tools.lines());
const open = (page: Page, group: string) => page.getByRole('tab', { name: group }).tap();
const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/editing-${name}.png` });

/** A corner of two lines, far from the part. */
async function drawCorner(page: Page): Promise<void> {
  await button(page, '折线').tap();
  for (const place of [
    [60, 330],
    [60, 180],
    [250, 190],
  ] satisfies Place[])
    await slide(page, place);
  await soon(async () => expect(await drawn(page)).toHaveLength(2));
  await button(page, '折线').tap();
}

async function type(page: Page, title: string, value: string): Promise<void> {
  await page.getByRole('textbox', { name: title }).fill(value);
  await button(page, '确认').tap();
}

test('dimensions are placed where the finger lifts, and take typed values', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  await open(page, '约束');
  await button(page, '尺寸约束').tap();
  await slide(page, [60, 280]);
  await slide(page, [100, 270], [110, 260], [130, 260]);
  await type(page, '长度', '80');
  await soon(async () => expect(await lines(page)).toContain(80));

  // Two lines open an angle, which their places change.
  await slide(page, [60, 250]);
  await slide(page, [160, 186]);
  await slide(page, [100, 230], [120, 230]);
  await type(page, '角度', '60');
  await page.waitForTimeout(500);
});
