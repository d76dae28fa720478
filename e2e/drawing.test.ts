import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { type App, button, signedIn, soon, unseen as test } from './app.ts';
import { doubleTap, fingers, taps } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith } from './tools/openWith.ts';
import { type Place, sketchWith, slide } from './tools/sketching.ts';

declare const tools: Tools;

const [LINE, ARC, POINT] = ['LINE', 'ARC', 'POINT'];
const times = (count: number, kind = '') => Array.from({ length: count }, () => kind);

/** Far from the part, so that nothing snaps to it. */
const shapes: readonly [tool: string, points: Place[], drawn: readonly string[], end?: string][] = [
  [
    '折线',
    [
      [40, 180],
      [100, 210],
      [150, 170],
    ],
    times(2, LINE),
    '完成',
  ],
  [
    '拐角矩形',
    [
      [40, 180],
      [100, 230],
    ],
    times(4, LINE),
  ],
  [
    '中心圆弧',
    [
      [200, 180],
      [240, 190],
      [190, 225],
    ],
    [ARC ?? ''],
  ],
  [
    '3点圆弧',
    [
      [40, 180],
      [140, 185],
      [90, 215],
    ],
    [ARC ?? ''],
  ],
  [
    '样条曲线',
    [
      [40, 180],
      [100, 230],
      [160, 175],
      [230, 220],
    ],
    ['INTERPOLATIONNURBSCURVE'],
    '完成',
  ],
  [
    '控制点曲线',
    [
      [40, 180],
      [100, 230],
      [160, 175],
    ],
    ['CONTROLNURBSCURVE'],
    '完成',
  ],
  ['点', [[60, 200]], [POINT ?? '']],
  [
    '椭圆',
    [
      [200, 190],
      [280, 195],
      [205, 225],
    ],
    ['ELLIPSE'],
  ],
];

test('each drawing tool draws its shape, and undo takes it away', async ({ app }) => {
  const page = await sketchWith(app);
  const drawn = () => page.evaluate(() => tools.drawn());
  const before = await drawn();
  for (const [tool, points, kinds, end] of shapes) {
    await button(page, tool).tap();
    for (const point of points) await slide(page, point);
    if (end) await button(page, end).tap();
    await soon(async () => expect(await drawn(), tool).toEqual([...before, ...kinds].sort()));
    // A chain is taken back piece by piece.
    while ((await drawn()).length > before.length) {
      const { length } = await drawn();
      await button(page, '撤销').tap();
      await soon(async () => expect((await drawn()).length, tool).toBeLessThan(length));
    }
  }
});

test('the second tap on a button neither ends its tool nor draws when that has gone, a point elsewhere counts at once', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const draw = async (...points: Place[]) => {
    for (const point of points) await slide(page, point);
    await button(page, '完成').waitFor();
  };
  await doubleTap(page, button(page, '折线'));
  await draw([40, 180], [100, 210]);
  await doubleTap(page, button(page, '完成'));
  await page.getByText('指定起点').waitFor();
  await draw([150, 170], [200, 215]);
  await button(page, '完成').tap();
  await slide(page, [60, 250]);
  await page.getByText('指定终点').waitFor();
});

const chain: readonly Place[] = [
  [40, 180],
  [100, 210],
  [150, 170],
  [200, 215],
];

test('quick taps on a slow line draw the chain that slow taps would', async ({ app }) => {
  const page = await sketchWith(app);
  app.server.faults.push({ path: '/executeCommands', delay: 700 });
  await button(page, '折线').tap();
  for (const point of chain) await slide(page, point);
  const joints = () => page.evaluate(() => tools.joints());
  await soon(async () => expect(await joints()).toBe(2));
});

/** In the app's own view of a document, with a tool begun. */
async function sketchInApp(app: App, tool: string) {
  const page = await signedIn(app);
  await page.getByText('行星减速器').first().tap();
  await page.getByText('法兰盘 DN80').tap();
  const frame = page.frameLocator('iframe');
  for (const name of ['草图', '上视基准面', tool])
    await frame.getByRole('button', { name, exact: true }).tap();
  await page.waitForTimeout(1500);
  return { page, frame };
}

async function editSketch(page: Page): Promise<void> {
  for (const name of ['特征面板', '草图1', '编辑 草图1']) await button(page, name).tap();
}

test('a chain is saved as it was drawn, though the user goes back at once on a slow line', async ({
  app,
}) => {
  const { page, frame } = await sketchInApp(app, '折线');
  app.server.faults.push({ path: '/executeCommands', delay: 6000 });
  for (const point of chain) await slide(page, point);
  const [address = ''] = page.frames()[1]?.url().split('?') ?? [];
  await button(page, '返回').tap();
  await frame.getByText('正在保存').waitFor();
  await page.waitForSelector('[data-route=DocumentList][data-place=top]');

  app.server.faults.length = 0;
  const again = await openWith(app);
  await again.goto(address);
  await editSketch(again);
  await soon(async () => expect(await again.evaluate(() => tools.joints())).toBe(2));
});

test('whoever goes back while the connection breaks reads of it, and can load the document anew', async ({
  app,
}) => {
  const { page, frame } = await sketchInApp(app, '样条曲线');
  for (const point of chain) await slide(page, point);
  app.server.faults.push({ path: '/executeCommands', delay: 1000, cut: true, times: 1 });
  await button(page, '返回').tap();
  await frame.getByRole('button', { name: '刷新页面' }).tap();
  await frame.getByRole('button', { name: '草图', exact: true }).waitFor();
});

test('what a tool shows is drawn though the page closes', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '样条曲线').tap();
  for (const point of chain) await slide(page, point);
  await page.close({ runBeforeUnload: true });
  const again = await openWith(app);
  await editSketch(again);
  await soon(async () =>
    expect(await again.evaluate(() => tools.drawn())).toEqual(['INTERPOLATIONNURBSCURVE']),
  );
});

test('the sizes of a shape in the corner of the view can be read', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '拐角矩形').tap();
  await slide(page, [14, 106]);
  await slide(page, [90, 200]);
  const sizes = page.getByRole('button', { name: /^[\d.]+$/ });
  await soon(async () => expect(await sizes.count()).toBe(2));
  const view = await page.getByTestId('model-view').boundingBox();
  for (const size of await sizes.all()) {
    const { x = 0, y = 0 } = (await size.boundingBox()) ?? {};
    expect(x).toBeGreaterThan(0);
    expect(y).toBeGreaterThan(view?.y ?? Number.NaN);
  }
});

test('a touch beside the number of a size sets the next point, as does one that comes before anybody can have seen it', async ({
  app,
}) => {
  const page = await sketchWith(app);
  await button(page, '折线').tap();
  for (const point of [
    [60, 180],
    [130, 180],
  ] satisfies Place[])
    await slide(page, point);
  const number = page.locator('button:enabled', { hasText: /^\d+(\.\d+)?$/ });
  const { x = 0, y = 0, width = 0, height = 0 } = (await number.boundingBox()) ?? {};
  await slide(page, [x + width / 2, y + height + 5]);
  await soon(async () => expect(await page.evaluate(() => tools.drawn())).toHaveLength(2));
  await taps(page, 180, [60, 380], [84, 386], [92, 406], [128, 384], [152, 376]);
  await soon(async () => expect(await page.evaluate(() => tools.drawn())).toHaveLength(7));
  expect(await page.getByRole('textbox').count()).toBe(0);
  // With the first line "完成" comes up where the third point is set.
  await button(page, '完成').tap();
  await taps(page, 180, [230, 620], [250, 640], [262, 690], [235, 700]);
  await soon(async () => expect(await page.evaluate(() => tools.drawn())).toHaveLength(10));
});

test('a steady finger draws on wherever the number of the last line stands, and one that stops can type it', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const lines = async (count: number) =>
    soon(async () => expect(await page.evaluate(() => tools.drawn())).toHaveLength(count));
  await button(page, '折线').tap();
  await taps(page, 600, [156, 240], [156, 209], [144, 184], [126, 204], [103, 183], [78, 196], [92, 225]);
  await lines(6);
  await button(page, '完成').tap();
  // The third corner lies on the number of the first line.
  await taps(page, 600, [60, 590], [180, 590], [120, 611]);
  await lines(8);
  await page.getByRole('button', { name: /^[\d.]+$/ }).tap();
  await page.getByRole('textbox', { name: '长度' }).waitFor();
});

test('a button beside the prompt takes the finger that was aimed at it before it moved or went', async ({
  app,
}) => {
  const page = await sketchWith(app);
  const middleOf = async (name: string): Promise<Place> => {
    const { x = 0, y = 0, width = 0, height = 0 } = (await button(page, name).boundingBox()) ?? {};
    return [x + width / 2, y + height / 2];
  };
  await button(page, '折线').tap();
  await taps(page, 600, [60, 500], [130, 470]);
  // It makes room for the last corner.
  await taps(page, 600, [40, 690], await middleOf('完成'));
  await page.getByText('指定起点').waitFor();
  await taps(page, 600, [60, 300], [130, 270], [120, 350]);
  // The chain ends by itself where it began.
  await taps(page, 100, [60, 300], await middleOf('完成'));
  await page.getByText('指定起点').waitFor();
  expect(await page.evaluate(() => tools.drawn())).toHaveLength(5);

  await button(page, '内接多边形').tap();
  const more = await middleOf('增加边数');
  await taps(page, 600, [200, 300]);
  await taps(page, 100, [260, 280], more, more, more);
  await button(page, '边数 9').waitFor();
});

test('the buttons beside the prompt keep still under a finger that counts', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '内接多边形').tap();
  await taps(page, 600, [195, 540], [235, 560]);
  const { x = 0, y = 0 } = (await button(page, '增加边数').boundingBox()) ?? {};
  const more: Place = [x + 20, y + 20];
  const touch = await fingers(page);
  await touch([more]);
  // The size of the polygon comes to lie under the prompt, which makes room for it later.
  await page.mouse.move(195, 200);
  await page.mouse.wheel(0, -200);
  await touch([more], []);
  await taps(page, 100, more);
  await button(page, '边数 8').waitFor();
  await page.locator('[data-raised=true]').waitFor();
});
