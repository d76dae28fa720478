import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { writeMessage } from '../service/model/messages/writer.ts';
import { button, soon, tablet, unseen as test } from './app.ts';
import { doubleTapAt, fingers, flick, taps } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace, untilStill } from './tools/openWith.ts';
import { bar, type Place, sketchWith, slide } from './tools/sketching.ts';

declare const tools: Tools;

const circles = (page: Page) => page.evaluate(() => tools.circles());
const features = (page: Page) => page.evaluate(() => tools.features());

const refusal = writeMessage({ Status: 1, Error: { Description: '内核繁忙' } }, 1);
const middle: Place = [195, 417];

async function drawCircle(page: Page): Promise<void> {
  await button(page, '中心圆').tap();
  // Near enough to the origin to mean it.
  await slide(page, [150, 380], [198, 415]);
  await slide(page, [260, 360], [280, 380]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
}

test('a circle is drawn, sized by a number, dragged, and left in the model of both', async ({ app }) => {
  const other = await openWith(app, tablet);
  const before = await features(other);
  const page = await sketchWith(app);
  await drawCircle(page);
  expect((await circles(page))[0]).toMatch(/ 0,0$/);

  const size = page.getByRole('button', { name: /^R/ });
  // The tap that has set the last point may reach the number that came meanwhile.
  await size.dispatchEvent('click', { detail: 1 });
  expect(await page.getByRole('textbox').count()).toBe(0);
  // A finger that comes down beside the number begins the next circle, and undo offers the number again.
  const { x = 0, y = 0 } = (await size.boundingBox()) ?? {};
  await slide(page, [x - 4, y + 8]);
  await size.waitFor({ state: 'detached' });
  await button(page, '撤销').tap();
  await size.tap();
  // Some Chinese keyboards write it like this.
  await page.getByRole('textbox', { name: '半径' }).fill('４５。0');
  await button(page, '确认').tap();
  await soon(async () => expect(await circles(page)).toEqual(['R45 0,0']));
  await button(page, '撤销').tap();
  await soon(async () => expect(await circles(page)).not.toEqual(['R45 0,0']));

  // Without a tool a finger moves what it has grabbed, and the circle stays about the origin.
  await button(page, '中心圆').tap();
  const [drawn = ''] = await circles(page);
  await slide(page, [280, 380], [300, 360], [330, 340]);
  await soon(async () =>
    expect(Number((await circles(page))[0]?.slice(1, 4))).toBeGreaterThan(Number(drawn.slice(1, 4))),
  );
  expect((await circles(page))[0]).toMatch(/ 0,0$/);

  await button(page, '完成草图').tap();
  await soon(async () => expect(await features(other)).toEqual([...before, '草图1']));
  await bar(page).waitFor({ state: 'detached' });

  // Whoever takes it back stands in it again. The other one goes on with what he was doing.
  await button(other, '移动面').tap();
  await tapPlanarFace(other);
  await other.getByText('的面[').waitFor();
  const way = other.getByLabel('Y', { exact: true });
  await way.fill('5');
  await button(page, '撤销').tap();
  await bar(page).waitFor();
  await soon(async () => expect(await features(other)).toEqual(before));
  expect([await way.inputValue(), await bar(other).count()]).toEqual(['5', 0]);
});

test('two people sketch at once, each in a sketch of his own, and see both in the end', async ({ app }) => {
  const [page, other] = [await sketchWith(app), await sketchWith(app)];
  for (const one of [page, other]) await drawCircle(one);
  await button(other, '完成草图').tap();
  await bar(other).waitFor({ state: 'detached' });
  await page.getByText(/退出/).waitFor();

  await button(page, '撤销').tap();
  await soon(async () => expect(await circles(page)).toEqual([]));
  await button(page, '重做').tap();
  await soon(async () => expect(await circles(page)).toHaveLength(1));
  await button(page, '完成草图').tap();
  for (const one of [page, other])
    await soon(async () => expect((await features(one)).slice(-2)).toEqual(['草图2', '草图1']));
});

test('two people type expressions at the same moment, and each gets his own', async ({ app }) => {
  const people = [await sketchWith(app), await sketchWith(app)];
  const texts = ['30+10', '10+10'];
  for (const [i, page] of people.entries()) {
    await drawCircle(page);
    await page.getByRole('button', { name: /^R/ }).tap();
    await page.getByRole('textbox').fill(texts[i] ?? '');
  }
  app.server.faults.push({ path: '/executeCommands', delay: 1000 });
  await Promise.all(people.map(page => button(page, '确认').tap()));
  for (const [i, page] of people.entries())
    await soon(async () => expect(await circles(page)).toEqual([['R40 0,0', 'R20 0,0'][i]]));
});

test('a dimension takes a new value and another place', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCircle(page);
  await page.getByRole('button', { name: /^R/ }).tap();
  await page.getByRole('textbox', { name: '半径' }).fill('45');
  await button(page, '确认').tap();
  await soon(async () => expect(await circles(page)).toEqual(['R45 0,0']));
  await button(page, '中心圆').tap();
  const text = () => page.evaluate(() => tools.dimension());
  const [x, y] = await text();
  await slide(page, [x, y], [x - 60, y + 60], [x - 100, y + 180]);
  await soon(async () => expect((await text())[1]).toBeGreaterThan(y + 100));
  // A browser may miss the tap after a quick drag. The field that it opens has the focus nevertheless.
  await flick(page, [100, 150], [150, 150], [200, 150], [250, 150], [300, 150]);
  await page.waitForTimeout(500);
  await slide(page, await text());
  await page.keyboard.type('30');
  await page.keyboard.press('Enter');
  await soon(async () => expect(await circles(page)).toEqual(['R30 0,0']));
});

test('a quick finger measures the next circle though the last one is about to ask for its size', async ({
  app,
}) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  for (const x of [80, 180, 280]) for (const place of [x, x + 20]) await slide(page, [place, 300]);
  await soon(async () => expect(await circles(page)).toHaveLength(3));
  await page.getByRole('tab', { name: '约束' }).tap();
  await button(page, '尺寸约束').tap();
  await taps(page, 250, [80, 280], [80, 240], [180, 280], [180, 240], [280, 280], [280, 240]);
  await soon(async () => expect(await page.evaluate(() => tools.dimensions())).toHaveLength(3));
});

test('a size can be an expression, whose value the next one goes on with', async ({ app }) => {
  const page = await sketchWith(app);
  await drawCircle(page);
  await page.getByRole('button', { name: /^R/ }).tap();
  await button(page, 'sqrt()').tap();
  await page.keyboard.type('1600');
  await page.getByText('= 40').waitFor();
  await page.keyboard.press('End');
  await button(page, '÷').tap();
  await page.getByText('请检查表达式').waitFor();
  await page.keyboard.type('2');
  await button(page, '确认').tap();
  await soon(async () => expect(await circles(page)).toEqual(['R20 0,0']));

  // The dimension keeps what was typed, and others can name it.
  await button(page, '中心圆').tap();
  await slide(page, await page.evaluate(() => tools.dimension()));
  await soon(async () => expect(await page.getByRole('textbox').inputValue()).toBe('sqrt(1600)/2'));
  await button(page, '+').tap();
  await page.keyboard.type('15');
  await page.keyboard.press('Enter');
  await soon(async () => expect(await circles(page)).toEqual(['R35 0,0']));
});

test('a typed expression sizes the circle though the next tool begins before the kernel has it', async ({
  app,
}) => {
  const page = await sketchWith(app);
  await drawCircle(page);
  app.server.faults.push({ path: '/executeCommands', delay: 5000, times: 1 });
  await page.getByRole('button', { name: /^R/ }).tap();
  await page.getByRole('textbox').fill('15*2');
  await button(page, '确认').tap();
  await button(page, '折线').tap();
  await page.getByText('指定起点').waitFor({ timeout: 4500 });
  await soon(async () => expect(await circles(page)).toEqual(['R30 0,0']));
});

test('what is typed counts when the user goes on without confirming it, and comes before what he does next', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const lines = () => page.evaluate(() => tools.lines());
  await button(page, '拐角矩形').tap();
  await slide(page, [100, 350]);
  await slide(page, [260, 480]);
  const sizes = page.getByRole('button', { name: /^[\d.]+$/ });
  await soon(async () => expect(await sizes.count()).toBe(2));
  const [width = 0, height = 0] = await lines();
  app.server.faults.push({ path: '/executeCommands', delay: 700 });
  const placeOf = async (target: Locator): Promise<Place> => {
    const box = await target.boundingBox();
    return box ? [box.x + box.width / 2, box.y + box.height / 2] : [0, 0];
  };
  const field = page.getByRole('textbox', { name: '长度' });
  const second = await placeOf(sizes.nth(1));
  await sizes.nth(0).tap();
  await field.fill('40');
  await page.touchscreen.tap(...second);
  await soon(async () => expect(await field.inputValue()).not.toBe('40'));
  await page.keyboard.type('21');
  await page.touchscreen.tap(...(await placeOf(button(page, '撤销'))));
  await field.waitFor({ state: 'detached' });
  expect(await page.locator('button:focus-visible').count()).toBe(0);
  await soon(async () => expect(await lines()).toEqual([40, height, 40, height]));

  // What isn't valid is dropped, and the way back drops all.
  await button(page, '拐角矩形').tap();
  const dimension = await page.evaluate(() => tools.dimension());
  for (const [text, leave] of [
    ['-', () => page.touchscreen.tap(195, 600)],
    ['50', () => page.goBack()],
  ] as const) {
    await slide(page, dimension);
    await field.fill(text);
    await leave();
    await field.waitFor({ state: 'detached' });
  }
  await page.waitForTimeout(1000);
  expect(await lines()).toEqual([40, height, 40, height]);
  expect(width).not.toBe(40);
});

test('what is drawn is bound to each other, and deleted', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  for (const [center, rim] of [
    [
      [100, 250],
      [130, 250],
    ],
    [
      [280, 600],
      [300, 600],
    ],
  ] satisfies [Place, Place][]) {
    await slide(page, center);
    await slide(page, rim);
  }
  await soon(async () => expect(await circles(page)).toHaveLength(2));
  await page.getByRole('tab', { name: '约束' }).tap();
  await button(page, '相等').tap();
  await slide(page, [130, 250]);
  await slide(page, [300, 600]);
  const radii = async () => (await circles(page)).map(circle => circle.split(' ')[0]);
  await soon(async () => expect(new Set(await radii()).size).toBe(1));
  // Their centres on one height: two points for a constraint that also takes one line.
  await button(page, '水平').tap();
  await slide(page, [100, 250]);
  await slide(page, [280, 600]);
  const heights = async () => (await circles(page)).map(circle => circle.split(',')[1]);
  await soon(async () => expect(new Set(await heights()).size).toBe(1));
  await button(page, '撤销').tap();
  await soon(async () => expect(new Set(await heights()).size).toBe(2));
  await page.getByRole('tab', { name: '编辑' }).tap();
  await button(page, '删除').tap();
  await slide(page, [100, 250]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
});

test('a sketch that is tapped in the model can be edited, however hasty the finger', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  await slide(page, [80, 640]);
  await slide(page, [110, 640]);
  await soon(async () => expect(await circles(page)).toHaveLength(1));
  const drawn = await circles(page);
  const [radius = 0, x = 0, y = 0] = drawn[0]?.slice(1).split(/[ ,]/).map(Number) ?? [];
  await button(page, '完成草图').tap();
  await bar(page).waitFor({ state: 'detached' });
  await button(page, '草图').tap();
  await page.getByText('在模型中点选').waitFor();
  await untilStill(page);
  // Whoever taps sooner has aimed at what showed before.
  await page.waitForTimeout(300);
  const rim = await page.evaluate(([x = 0, y = 0]) => tools.inSketch(x, y), [x + radius, y]);
  // The clicks that follow the touches belong to what lay there before.
  await doubleTapAt(page, rim);
  await button(page, '编辑草图').tap();
  await bar(page).waitFor();
  await soon(async () => expect(await circles(page)).toEqual(drawn));
});

test('what waits to be confirmed is drawn when the user goes on', async ({ app }) => {
  const page = await sketchWith(app);
  const drawn = () => page.evaluate(() => tools.drawn());
  await button(page, '内接多边形').tap();
  await slide(page, [120, 300], [123, 303]);
  await slide(page, [160, 300], [163, 303]);
  await button(page, '样条曲线').tap();
  await soon(async () => expect(await drawn()).toHaveLength(7));
  await slide(page, [120, 500], [123, 503]);
  await slide(page, [260, 520], [263, 523]);
  await button(page, '完成草图').tap();
  await bar(page).waitFor({ state: 'detached' });
  await button(page, '特征面板').tap();
  await button(page, '草图1').tap();
  await button(page, '编辑 草图1').tap();
  await soon(async () => expect(await drawn()).toHaveLength(8));
});

test('a second finger moves the view and cancels nothing; undo takes a single point back', async ({
  app,
}) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  await slide(page, middle);
  await page.getByText('圆上一点').waitFor();
  const play = await fingers(page);
  await play(
    [[250, 300]],
    [
      [250, 300],
      [100, 500],
    ],
    [
      [300, 250],
      [60, 560],
    ],
    [],
  );
  await page.getByText('圆上一点').waitFor();
  await button(page, '撤销').tap();
  await page.getByText('圆心').waitFor();
  expect(await circles(page)).toEqual([]);
});

test('a kernel that refuses keeps nobody in a sketch, nor out of the model', async ({ app }) => {
  const page = await openWith(app);
  app.server.faults.push({ path: '/executeCommands', reply: refusal, times: 1 });
  await button(page, '草图').tap();
  await button(page, '上视基准面').tap();
  await page.waitForTimeout(500);
  expect(await bar(page).count()).toBe(0);
  await button(page, '上视基准面').tap();
  await bar(page).waitFor();

  app.server.faults.push({ path: '/executeCommands', reply: refusal });
  await button(page, '完成草图').tap();
  await page.waitForTimeout(500);
  expect(await bar(page).count()).toBe(1);
  app.server.faults.length = 0;
  await button(page, '完成草图').tap();
  await bar(page).waitFor({ state: 'detached' });
});

test('a tool says what it waits for below the sign of a busy kernel', async ({ app }) => {
  const page = await sketchWith(app);
  app.server.faults.push({ path: '/executeCommands', delay: 5000, times: 1 });
  await button(page, '中心圆').tap();
  for (const [x, y] of [
    [198, 360],
    [260, 380],
  ] as const)
    await slide(page, [x, y]);
  const sign = await page.getByText('正在处理').boundingBox();
  const prompt = await page.getByRole('status').filter({ hasText: '圆心' }).boundingBox();
  expect((sign?.y ?? Number.NaN) + (sign?.height ?? 0)).toBeLessThan(prompt?.y ?? 0);
});

test('a mouse selects more with "Ctrl" or a box, its wheel and an arrow move the tools, and the way back leads through tool and sketch', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const selected = () => page.evaluate(() => tools.seen().selected.length);
  await button(page, '拐角矩形').tap();
  await slide(page, [60, 140]);
  await slide(page, [200, 200]);
  await soon(async () => expect(await page.evaluate(() => tools.drawn())).toHaveLength(4));
  await page.getByText('指定').waitFor();
  await page.goBack();
  await page.getByText('指定').waitFor({ state: 'detached' });

  // From 15 pixels beside them, a finger still means the lines.
  await slide(page, [100, 125]);
  await expect.poll(selected).toBe(1);
  const attributes = page.getByLabel('属性');
  await expect.poll(() => attributes.innerText()).toMatch(/^长度\s+\d+/);
  await page.keyboard.down('Control');
  await page.mouse.click(100, 200);
  await page.keyboard.up('Control');
  await expect.poll(selected).toBe(2);
  await attributes.waitFor({ state: 'detached' });
  await page.mouse.move(40, 120);
  await page.mouse.down();
  await page.mouse.move(230, 230, { steps: 4 });
  await page.mouse.up();
  await expect.poll(selected).toBe(4);
  const tool = button(page, '折线');
  await tool.hover();
  await page.mouse.wheel(0, 100);
  const moved = () => tool.evaluate(({ parentElement: row }) => row?.scrollLeft);
  await expect.poll(moved).toBe(100);
  await page.locator('[aria-hidden] > button').last().click();
  await expect.poll(moved).toBeGreaterThan(300);

  await page.goBack();
  await bar(page).waitFor({ state: 'detached' });
  expect(await features(page)).toContain('草图1');
});

test('two hundred moves of the finger leave nothing behind', { timeout: 300_000 }, async ({ app }) => {
  const page = await sketchWith(app);
  await drawCircle(page);
  await slide(page, [100, 250]);
  const counts = () => page.evaluate(() => tools.counts());
  const session = await page.context().newCDPSession(page);
  const move = (x: number, y: number, type: 'touchStart' | 'touchMove' = 'touchMove') =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] });
  const wander = async () => {
    for (let i = 0; i < 100; i += 1) await move(100 + 2 * i, 300 + (i % 90));
    return counts();
  };
  await move(100, 300, 'touchStart');
  const first = await wander();
  // What is touched for the first time, or shows its symbol, makes what it needs and keeps it.
  const few = 6;
  for (const [kind, count] of Object.entries(await wander()))
    expect(count, kind).toBeLessThan((first[kind as keyof typeof first] ?? 0) + few);
});
