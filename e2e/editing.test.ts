import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, seen, soon, unseen as test } from './app.ts';
import { fingers } from './fingers.ts';
import { difference } from './pictures.ts';
import type { Tools } from './tools/main.tsx';
import { type Place, sketchWith, slide } from './tools/sketching.ts';

declare const tools: Tools;

const drawn = (page: Page) => page.evaluate(() => tools.drawn());
const circles = (page: Page) => page.evaluate(() => tools.circles());
const lines = (page: Page) => page.evaluate(() => tools.lines());
const previews = (page: Page) => page.evaluate(() => tools.sketchPreviews());
const open = (page: Page, group: string) => page.getByRole('tab', { name: group }).tap();

const farFromPart: readonly Place[] = [
  [60, 330],
  [60, 180],
  [250, 190],
];

/** A corner of two lines. */
async function drawCorner(page: Page, places = farFromPart): Promise<void> {
  await button(page, '折线').tap();
  for (const place of places) await slide(page, place);
  await soon(async () => expect(await drawn(page)).toHaveLength(2));
  await button(page, '折线').tap();
}

/** A finger rests until it has seen what lifting it would do. */
async function rest(page: Page, place: Place): Promise<void> {
  const play = await fingers(page);
  const steps = Array.from({ length: 30 }, () => [place]);
  await Promise.all([play(...steps, []), soon(async () => expect(await previews(page)).toBe(1))]);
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
  // Its middle means the line, too.
  await slide(page, [60, 255]);
  await slide(page, [100, 270], [110, 260], [130, 260]);
  await type(page, '长度', '80');
  await soon(async () => expect(await lines(page)).toContain(80));

  // Two lines open an angle, which their places change.
  await slide(page, [60, 250]);
  await slide(page, [160, 186]);
  await slide(page, [100, 230], [120, 230]);
  await type(page, '角度', '60');
  const dimensions = () => page.evaluate(() => tools.dimensions());
  await soon(async () => expect(await dimensions()).toEqual([80, 60]));

  // Between a circle and a hole their centres are measured, and the text may stand on another one.
  await open(page, '绘制');
  await button(page, '中心圆').tap();
  await slide(page, [300, 640]);
  await slide(page, [320, 640]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
  await open(page, '约束');
  await button(page, '尺寸约束').tap();
  await slide(page, [238, 508]);
  await slide(page, [314, 626]);
  await slide(page, await page.evaluate(() => tools.dimension()));
  await type(page, '长度', '70');
  await soon(async () => expect(await dimensions()).toEqual([80, 60, 70]));
});

test('a dimension that others have decided leaves nothing behind', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '拐角矩形').tap();
  await slide(page, [60, 140]);
  await slide(page, [200, 200]);
  await soon(async () => expect(await lines(page)).toHaveLength(4));
  await open(page, '约束');
  await button(page, '尺寸约束').tap();
  await slide(page, [130, 140]);
  await slide(page, [130, 120]);
  await type(page, '长度', '70');
  await slide(page, [130, 200]);
  await slide(page, [130, 225]);
  await page.getByText('该尺寸已由其他约束确定').waitFor();
  expect(await page.evaluate(() => tools.dimensions())).toEqual([70]);
});

test('a corner is rounded, curves are copied aside and mirrored', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  await open(page, '编辑');
  await button(page, '圆角').tap();
  await slide(page, [60, 280]);
  await slide(page, [160, 186]);
  await page.getByRole('button', { name: /^R/ }).waitFor();
  const [x, y] = await page.evaluate(() => tools.grip());
  const end = [x + 15, y + 15] satisfies Place;
  await slide(page, [x, y], [x + 7, y + 7], end);
  // The arrow has come with the finger.
  await soon(async () => {
    const [right = 0, down = 0] = (await page.evaluate(() => tools.grip())).map(
      (at, i) => at - (end[i] ?? 0),
    );
    expect(Math.hypot(right, down)).toBeLessThan(3);
  });
  const size = page.getByRole('button', { name: /^R/ });
  const dragged = await size.textContent();
  await size.tap();
  await type(page, '半径', '500');
  await page.getByText(/^请输入不大于/).waitFor();
  expect(await size.textContent()).toBe(dragged);
  await type(page, '半径', '20');
  await soon(async () => expect(await circles(page)).toEqual([expect.stringMatching(/^R20 /)]));

  await button(page, '偏移').tap();
  await slide(page, [60, 280]);
  await page.getByRole('button', { name: '10' }).waitFor();
  await slide(page, [160, 186]);
  await button(page, '完成').tap();
  await soon(async () => expect(await lines(page)).toHaveLength(4));

  await button(page, '镜像').tap();
  await slide(page, [60, 280]);
  await slide(page, [160, 186]);
  await button(page, '完成').tap();
  await soon(async () => expect(await lines(page)).toHaveLength(5));
});

test('the prompt makes room for an arrow at the lower border', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page, [
    [95, 545],
    [195, 655],
    [295, 545],
  ]);
  await open(page, '编辑');
  await button(page, '圆角').tap();
  const height = async () => (await page.locator('[data-raised]').boundingBox())?.y ?? 0;
  expect(await height()).toBeGreaterThan(600);
  await slide(page, [145, 600]);
  await slide(page, [245, 600]);
  await soon(async () => expect(await height()).toBeLessThan(300));
});

test('seen from close by, a curve is copied aside as far as a number says that lies out of the view', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const apart = (way: number): Place[] => [[195 - way, 417], [195 + way, 417]]; // biome-ignore format: one line
  await (await fingers(page))(apart(10), apart(60), apart(150), []);
  await button(page, '中心圆').tap();
  await slide(page, [195, 560]);
  await slide(page, [235, 560]);
  await soon(async () => expect(await drawn(page)).toHaveLength(1));
  await open(page, '编辑');
  await button(page, '偏移').tap();
  await slide(page, [235, 560]);
  await button(page, '10').tap();
  await type(page, '距离', '1.5');
  await soon(async () => expect(await drawn(page)).toHaveLength(2));
});

test('a line is extended to another, which is cut there', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  // Right after the tap that has put the tool down, another would be the second of a double tap.
  await page.waitForTimeout(500);
  await button(page, '折线').tap();
  await slide(page, [100, 290]);
  await slide(page, [150, 290]);
  await soon(async () => expect(await lines(page)).toHaveLength(3));
  await button(page, '折线').tap();
  const total = async () => (await lines(page)).reduce((sum, length) => sum + length);
  const before = await total();
  await open(page, '编辑');
  await button(page, '延伸').tap();
  await slide(page, [108, 290]);
  await rest(page, [60, 250]);
  await soon(async () => expect(await total()).toBeGreaterThan(before + 10));
  const extended = await total();
  await button(page, '剪裁').tap();
  await rest(page, [60, 315]);
  await soon(async () => expect(await total()).toBeLessThan(extended - 10));
});

seen('what would be cut off lights up under the finger', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  await button(page, '中心圆').tap();
  await slide(page, [60, 180]);
  await slide(page, [60, 240]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
  await open(page, '编辑');
  await button(page, '剪裁').tap();
  const touch = await fingers(page);
  for (const y of [210, 290]) {
    // Right inside the line, on a screen with two pixels in a unit.
    const line = () => page.screenshot({ clip: { x: 59.5, y: y - 10, width: 1, height: 20 } });
    const before = await line();
    await touch([[60, y]]);
    await soon(async () => expect(await previews(page)).toBe(1));
    expect(difference(before, await line()).count).toBe(2 * 40);
    await touch('cancelled');
    await soon(async () => expect(await previews(page)).toBe(0));
  }
});

test('a corner is cut off by typed sizes', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  await open(page, '编辑');
  await button(page, '距离/角度倒角').tap();
  await slide(page, [60, 280]);
  await slide(page, [160, 186]);
  await button(page, '45°').waitFor();
  const distance = page.getByRole('button', { name: /^[\d.]+$/ });
  await distance.tap();
  await type(page, '距离1', '500');
  await page.getByText(/^请输入小于/).waitFor();
  expect(await distance.textContent()).toBe('10');
  await type(page, '距离1', '30');
  await button(page, '30').waitFor();
  await button(page, '完成').tap();
  await soon(async () => expect(await lines(page)).toHaveLength(3));
});

test('copies are pasted where the finger points, and what is cut goes', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  await slide(page, [60, 200]);
  await slide(page, [80, 200]);
  await button(page, '折线').tap();
  await slide(page, [40, 240]);
  await slide(page, [100, 245]);
  await soon(async () => expect(await drawn(page)).toHaveLength(2));
  await open(page, '编辑');
  await button(page, '复制图元').tap();
  await slide(page, [80, 200]);
  // Its middle means the line, and is no place for a copy.
  await slide(page, [70, 242]);
  await slide(page, [200, 200]);
  await soon(async () => expect(await drawn(page)).toHaveLength(4));
  await slide(page, [300, 200]);
  await soon(async () => expect(await circles(page)).toHaveLength(3));
  await button(page, '剪切').tap();
  const [first] = await circles(page);
  await slide(page, [300, 640]);
  await soon(async () => expect(await circles(page)).not.toContain(first));
  expect(await circles(page)).toHaveLength(3);
});

test('late answers leave no ghosts, and a pick that makes nothing is let go', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCorner(page);
  await button(page, '中心圆').tap();
  await slide(page, [60, 600]);
  await slide(page, [80, 600]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
  await open(page, '编辑');
  const radius = page.getByRole('button', { name: /^R/ });

  await button(page, '圆角').tap();
  await slide(page, [160, 186]);
  await slide(page, [80, 600]);
  await page.getByText('所选曲线不相交').waitFor();
  await page.getByText('圆角的第二条边').waitFor();

  app.server.faults.push({ path: '/executeCommands', delay: 700 });
  await slide(page, [60, 280]);
  // The way back leaves the tool and makes what it would have made.
  await page.goBack();
  await soon(async () => expect(await circles(page)).toHaveLength(2));
  await page.waitForTimeout(1000);
  expect([await radius.count(), await previews(page)]).toEqual([0, 0]);
  await button(page, '撤销').tap();
  await soon(async () => expect(await circles(page)).toHaveLength(1));

  // The drag's last preview is still on its way when the user has finished.
  await button(page, '圆角').tap();
  await slide(page, [60, 280]);
  await slide(page, [160, 186]);
  await radius.waitFor();
  const [x, y] = await page.evaluate(() => tools.grip());
  await slide(page, [x, y], [x + 10, y + 10], [x + 20, y + 20]);
  await button(page, '完成').tap();
  await soon(async () => expect(await circles(page)).toHaveLength(2));
  await page.waitForTimeout(1000);
  expect([await radius.count(), await previews(page)]).toEqual([0, 0]);
});
