import type { Socket } from 'node:net';
import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect } from 'vitest';
import { newComment, newText } from '../service/comments.ts';
import { writeMessage } from '../service/model/messages/writer.ts';
import { encryptedPdf } from '../service/pdf/encryptedPdf.ts';
import {
  addressOf,
  beforeAnswer,
  button,
  onScreen,
  openDocument,
  phone,
  presentView,
  seen,
  signedIn,
  soon,
  tablet,
  unseen as test,
  top,
} from './app.ts';
import { fingers, nextPicture } from './fingers.ts';
import { difference } from './pictures.ts';

/** What the hub sends to a page. */
function received(page: Page): () => string {
  const frames: string[] = [];
  page.on('websocket', socket => socket.on('framereceived', ({ payload }) => frames.push(String(payload))));
  return () => frames.join('\n');
}

test('two people who open the same document see each other come and go', async ({ app }) => {
  const address = addressOf(app, '法兰盘 DN80');
  const pages = [await signedIn(app), await signedIn(app, tablet)] as const;
  const [first, second] = pages;
  const [toFirst, toSecond] = [received(first), received(second)];
  for (const page of pages) {
    await page.goto(address);
    await page.waitForSelector('[data-testid=model-view]');
  }
  expect(toSecond()).toContain('\n\n[{"connectionId":');
  const arrivals = () => toFirst().match(/destination:\/addCoeditor/g)?.length;
  await soon(() => expect(arrivals()).toBe(2));
  await second.close();
  await soon(() => expect(toFirst()).toContain('destination:/removeCoeditor'));
});

test('a model that the service refuses says why until it is loaded anew', async ({ app }) => {
  const refusal = { EntityType: 1, Status: -1, Error: { Code: '7', Description: '文档已损坏' } };
  app.server.faults.push({ path: '/loadDocument', reply: writeMessage(refusal, 1), times: 1 });
  const page = await openDocument(app, '法兰盘 DN80');
  await page.getByText('文档已损坏').waitFor();
  await page.getByText('刷新页面').click();
  await page.waitForSelector('[data-testid=model-view]');
  expect(await page.getByText('文档已损坏').count()).toBe(0);
});

test('a document that was deleted meanwhile is gone, and one press leads out', async ({ app }) => {
  const page = await signedIn(app);
  await page.getByText('行星减速器').first().click();
  const card = page.getByText('法兰盘 DN80');
  await card.waitFor();
  for (const document of [...app.data.documents.values()].flat()) document.inTrash = true;
  await card.click();
  const frame = page.frameLocator('iframe');
  await frame.getByText('该文档不存在').waitFor();
  await frame.getByText('退出当前页面').click();
  await page.waitForSelector('[data-route=DocumentList][data-place=top]');
  await card.waitFor({ state: 'detached' });
});

test('a connection that breaks during the load offers to load anew', async ({ app }) => {
  app.server.faults.push({ path: '/loadDocument', cut: true, times: 1 });
  const page = await openDocument(app, '法兰盘 DN80');
  await page.getByText('刷新页面').click();
  await page.waitForSelector('[data-testid=model-view]');
  expect(await page.getByText('刷新页面').count()).toBe(0);
});

test('after a break the user reads which of his changes had no answer', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80');
  await button(page, '特征面板').tap();
  app.server.faults.push({ path: '/executeCommandsAndBroadcast', cut: true, times: 1 });
  await page.getByRole('button', { name: /^隐藏 实体/ }).tap();
  const doubt = '显示或隐藏：没有收到答复';
  await page.getByRole('dialog').getByText(doubt).waitFor();
  await button(page, '刷新页面').tap();
  await page.getByRole('status').getByText(doubt).waitFor();
});

test('a finished drawing leads to the lists once what was hidden meanwhile is saved', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80');
  for (const name of ['特征面板', '工程图', '创建']) await button(page, name).tap();
  await page.getByText('工程图生成完毕').waitFor();
  app.server.faults.push({ path: '/executeCommandsAndBroadcast', delay: 2500, times: 1 });
  await page.getByRole('button', { name: /^隐藏 实体/ }).tap();
  await onScreen(page, 'Home');
  expect(app.data.savedChanges.at(-1)?.operationType).toBe('SetEntityVisible');
});

seen(
  'loading anew after sleep keeps the view, and what this user alone has hidden or sees through',
  async ({ app }) => {
    const page = await openDocument(app, '法兰连接组件', tablet);
    await button(page, '装配面板').tap();
    for (const name of [
      '展开 螺栓组',
      '螺栓-3',
      '隐藏 螺栓-3',
      '螺栓-3',
      '法兰-1',
      '透明 法兰-1',
      '法兰-1',
      '装配面板',
    ])
      await button(page, name).tap();
    await button(page, '显示方式').tap();
    await page.getByText('着色无边线').tap();
    const touch = await fingers(page);
    await touch([[300, 300]], [[350, 320]], [[420, 340]], []);
    await touch(
      [[400, 400]],
      [
        [400, 400],
        [600, 400],
      ],
      [
        [380, 400],
        [640, 400],
      ],
      [
        [340, 400],
        [700, 400],
      ],
      [],
    );
    await page.waitForTimeout(1000);
    const picture = () => page.screenshot({ clip: { x: 0, y: 110, width: 900, height: 600 } });
    const before = await picture();

    app.server.faults.push({ path: '/getSession', cut: true, times: 1 });
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    const isGone = await presentView(page);
    await page.getByText('刷新页面').tap();
    await isGone();
    await page.waitForSelector('[data-testid=model-view]');
    await soon(async () => expect(difference(before, await picture()).count).toBe(0));
  },
);

test('after sleep a document opens though the browser has nothing but dead connections', async ({ app }) => {
  const { http } = app.server;
  const connections = new Set<Socket>();
  http.on('connection', socket => connections.add(socket));
  const [answer] = http.listeners('request');
  const dead = new Set<Socket>();
  http.removeAllListeners('request');
  http.on('request', (request, response) => {
    if (!dead.has(request.socket)) answer?.call(http, request, response);
  });
  const page = await openDocument(app, '法兰盘 DN80');
  const isGone = await presentView(page);
  // A browser opens six to a host.
  await page.evaluate(() => Promise.all(Array.from({ length: 6 }, () => fetch('/prod/account/info'))));
  app.server.faults.push({ path: '/getSession', cut: true, times: 1 });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await button(page, '刷新页面').waitFor();
  for (const socket of connections) dead.add(socket);
  await button(page, '刷新页面').click();
  await isGone();
  await page.waitForSelector('[data-testid=model-view]', { timeout: 20_000 });
});

test('a model that takes long can be left or loaded anew, and still arrives', async ({ app }) => {
  const page = await signedIn(app);
  await page.clock.install();
  app.server.faults.push({ path: '/loadDocument', delay: 6000, times: 1 });
  await page.goto(addressOf(app, '法兰盘 DN80'));
  await soon(() => expect(app.server.log).toContain('SUBSCRIBE /user/getCoeditors'));
  await page.clock.fastForward(21_000);
  await page.getByText('刷新页面').waitFor();
  await page.waitForSelector('[data-testid=model-view]');
  await page.getByText('刷新页面').waitFor({ state: 'detached' });
});

test.for([
  ['花瓶 扫描件', 'scan.obj', '刷新页面'],
  ['装配工艺说明', 'loadPdf', '文档加载失败，请稍后再试'],
] as const)('%s says so when its file falls silent', async ([name, path, failure], { app }) => {
  app.server.faults.push({ path, delay: 60_000 });
  const page = await signedIn(app);
  await page.clock.install();
  await page.goto(addressOf(app, name));
  await soon(() => expect(app.server.log.join()).toContain(path));
  await page.clock.fastForward(31_000);
  await page.getByText(failure).waitFor();
});

test('a shared scan makes the app load nothing but the files of its project', async ({ app }) => {
  const pictures = ['http://127.0.0.1:9/seen.png', '../account/info', 'glaze.png'];
  const lines = ['map_Kd', 'map_Ks', 'map_Ke'].map((name, place) => `${name} ${pictures[place]}`);
  const material = new Response(['newmtl glaze', ...lines].join('\n'));
  app.server.faults.push({ path: 'scan.mtl', reply: material, times: 1 });
  const page = await signedIn(app);
  const shown: string[] = [];
  page.on('request', request => {
    if (request.resourceType() === 'image') shown.push(request.url().replace(/.*[/]/, ''));
  });
  await page.goto(addressOf(app, '花瓶 扫描件'));
  await soon(() => expect(shown).toContain('glaze.png'));
  expect(shown).not.toContain('seen.png');
  expect(shown).not.toContain('info');
});

seen('a scan shows its photo as it is, and does without one that is missing', async ({ app }) => {
  const photo = new PNG({ width: 1, height: 1 });
  photo.data.fill(128).fill(255, 3);
  const open = async (material: string) => {
    const page = await signedIn(app);
    await page.route('**/scan.mtl', route => route.fulfill({ body: `newmtl glaze\n${material}` }));
    await page.route('**/photo.png', route => route.fulfill({ body: PNG.sync.write(photo) }));
    await page.goto(addressOf(app, '花瓶 扫描件'));
    await page.waitForSelector('[data-testid=model-view]');
    await page.waitForLoadState('networkidle');
    return page.screenshot();
  };
  const plain = await open('Kd .5 .5 .5');
  const pictured = await open('Kd 0 0 0\nmap_Kd photo.png\nmap_d missing.png');
  expect(difference(plain, pictured).count).toBeLessThan(500);
  const { data, width, height } = PNG.sync.read(await open('Kd 0 0 0\nmap_Kd missing.png'));
  expect(data[2 * width * (height + 1)], 'red in the middle').toBeGreaterThan(128);
});

/** A PDF that claims to have a hundred million pages, of which the first and the last exist. */
const boundlessPdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Count 100000000/Kids[3 0 R 4 0 R 5 0 R]>>endobj
3 0 obj<</Type/Page/MediaBox[0 0 210 297]/Contents 6 0 R>>endobj
4 0 obj<</Type/Pages/Count 99999998/Kids[]>>endobj
5 0 obj<</Type/Page/MediaBox[0 0 210 297]/Contents 6 0 R>>endobj
6 0 obj<</Length 15>>stream
0 0 150 99 re f
endstream endobj
trailer<</Root 1 0 R>>`;

test('a PDF that claims any number of pages is drawn as far as the user gets', async ({ app }) => {
  app.server.faults.push({ path: 'loadPdf', reply: new Response(boundlessPdf), times: 1 });
  const page = await openDocument(app, '装配工艺说明');
  const pages = page.locator('canvas');
  await soon(async () => expect(await pages.first().evaluate(isDrawn)).toBe(true));
  const first = await pages.count();
  expect(first).toBeLessThan(30);
  await pages.last().scrollIntoViewIfNeeded();
  await soon(async () => expect(await pages.count()).toBeGreaterThan(first));
  // Pages that the file doesn't have say so.
  await page.getByText('此页无法显示').last().waitFor();
});

test('a PDF with a password says so, and offers no other try', async ({ app }) => {
  app.server.faults.push({ path: 'loadPdf', reply: new Response(encryptedPdf(true)) });
  const page = await openDocument(app, '装配工艺说明');
  await page.getByText('文件已加密').waitFor();
  expect(await page.getByText('重新加载').count()).toBe(0);
});

test('a drawing shows its pages, and two fingers enlarge what lies under them', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 工程图');
  const sheet = page.locator('canvas');
  await soon(async () => expect(await sheet.evaluate(isDrawn)).toBe(true));

  const shareAt = (x: number) =>
    sheet.evaluate((canvas, x) => (x - canvas.getBoundingClientRect().left) / canvas.clientWidth, x);
  const [share, width] = [await shareAt(150), await sheet.evaluate(canvas => canvas.clientWidth)];
  const touch = await fingers(page);
  const apart = (reach: number): [number, number][] => [
    [150 - reach, 200],
    [150 + reach, 200],
  ];
  await touch(...[20, 30, 40, 50, 60].map(apart), []);
  expect(await sheet.evaluate(canvas => canvas.clientWidth)).toBeGreaterThan(2 * width);
  expect(await shareAt(150)).toBeCloseTo(share, 2);
});

test('who reads goes on when the connection breaks, and it comes back by itself', async ({ app }) => {
  const readers = [await openDocument(app, '法兰盘 工程图'), await openDocument(app, '花瓶 扫描件')] as const;
  const views = await Promise.all(readers.map(page => page.waitForSelector('canvas')));
  const [, scan] = readers;
  await button(scan, '注释').tap();
  await scan.getByText('已显示全部注释').waitFor();
  const arrivals = () => app.server.log.filter(line => line === 'SEND /connectProject').length;
  await soon(() => expect(arrivals()).toBe(2));

  app.server.faults.push({ path: '/getSession', cut: true, times: 2 });
  for (const page of readers)
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  const [{ projectId = '', documentId = '' } = {}] = [...app.data.comments.values()].flat();
  const written = newText({ id: 'zhoumin', nickname: '周敏' }, { projectId, documentId, text: '请看瓶口' });
  app.data.comments.get(projectId)?.push(newComment(written));
  await soon(() => expect(arrivals()).toBe(4));
  await scan.getByText('请看瓶口').waitFor();
  for (const view of views) expect(await view.evaluate(canvas => canvas.isConnected)).toBe(true);
  for (const page of readers) expect(await button(page, '刷新页面').count()).toBe(0);
});

test('a scan can be read although the connection broke while its file was on its way', async ({ app }) => {
  app.server.faults.push({ path: '/connectProject', cut: true, times: 1 });
  const page = await signedIn(app);
  const dialog = page.getByRole('dialog').getByText('连接已断开');
  await beforeAnswer(page, '/scan.obj', () => dialog.waitFor());
  await page.goto(addressOf(app, '花瓶 扫描件'));
  await page.waitForSelector('canvas');
  await dialog.waitFor({ state: 'detached' });
  await soon(() => expect(app.server.log.filter(line => line === 'SEND /connectProject')).toHaveLength(1));
});

test('whoever looks at a model reads of a silent connection once he waits for an answer, or wants to leave', async ({
  app,
}) => {
  const page = await signedIn(app);
  for (const name of ['行星减速器', '法兰盘 DN80']) await page.getByText(name).first().tap();
  const frame = page.frameLocator('iframe');
  await frame.getByRole('button', { name: '特征面板' }).tap();
  await page.context().setOffline(true);
  await frame.locator('body').evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.waitForTimeout(6000);
  expect(await frame.getByRole('dialog').count()).toBe(0);
  // At once, before the dialog opens by itself.
  const ways = [frame.getByRole('button', { name: /^隐藏 实体/ }), button(top(page), '返回')];
  const boxes = await Promise.all(ways.map(way => way.boundingBox()));
  for (const box of boxes) await page.touchscreen.tap((box?.x ?? 0) + 9, (box?.y ?? 0) + 9);
  await frame.getByRole('dialog').getByText('没有收到服务的数据').waitFor();
  await page.context().setOffline(false);
  await onScreen(page, 'DocumentList');
  expect(app.data.savedChanges.at(-1)?.operationType).toBe('SetEntityVisible');
});

test('while the service can’t be reached, or is in trouble, a model stays until it can be loaded anew', async ({
  app,
}) => {
  const page = await openDocument(app, '法兰盘 DN80');
  const isGone = await presentView(page);
  app.server.faults.push({ path: '/getSession', cut: true, times: 1 });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await button(page, '刷新页面').waitFor();
  await page.context().setOffline(true);
  await button(page, '刷新页面').tap();
  const failure = page.locator('[role=status][data-visible=true]', { hasText: '加载失败，请检查网络' });
  await failure.waitFor();
  await failure.waitFor({ state: 'detached' });
  await page.context().setOffline(false);
  app.server.faults = [{ path: '/checkPermission', reply: { code: 502, message: 'Bad Gateway' } }];
  await button(page, '刷新页面').tap();
  await failure.waitFor();
  expect(await page.getByTestId('model-view').count()).toBe(1);
  app.server.faults = [];
  await button(page, '刷新页面').tap();
  await isGone();
  await page.waitForSelector('[data-testid=model-view]');
});

test.for(['法兰盘 DN80', '法兰盘 工程图'])(
  '%s is as sharp as the screen, also on another one',
  async (name, { app }) => {
    const page = await openDocument(app, name);
    const picture = page.locator('canvas');
    const pixels = () => picture.evaluate(({ width, clientWidth }: HTMLCanvasElement) => width / clientWidth);
    await expect.poll(pixels).toBeCloseTo(1, 1);
    const screen = await page.context().newCDPSession(page);
    await screen.send('Emulation.setDeviceMetricsOverride', { ...phone, deviceScaleFactor: 2, mobile: true });
    await expect.poll(pixels).toBeCloseTo(2, 1);
  },
);

test('a turned phone shows the same place of a document, and the wheel enlarges what the mouse is on', async ({
  app,
}) => {
  const page = await openDocument(app, '装配工艺说明');
  const second = page.locator('canvas').nth(1);
  await soon(async () => expect(await second.evaluate(isDrawn)).toBe(true));
  /** Where the view's middle lies in the second page. */
  const middle = () =>
    second.evaluate(canvas => {
      const view = canvas.parentElement?.parentElement?.parentElement?.getBoundingClientRect();
      const { left, top, width, height } = canvas.getBoundingClientRect();
      if (!view) throw new Error('no view');
      return [(view.x + view.width / 2 - left) / width, (view.y + view.height / 2 - top) / height];
    });
  const start = () => page.locator('canvas').first().boundingBox();
  const atFirst = await start();
  for (const size of [{ width: 844, height: 390 }, phone]) {
    await page.setViewportSize(size);
    await nextPicture(page);
    expect((await start())?.y).toBe(atFirst?.y);
  }
  await second.evaluate(canvas => canvas.scrollIntoView({ block: 'center' }));
  await page.waitForTimeout(300);
  const [x = 0, y = 0] = await middle();
  for (const size of [{ width: 844, height: 390 }, phone]) {
    await page.setViewportSize(size);
    await soon(async () => {
      expect((await middle())[0]).toBeCloseTo(x, 2);
      expect((await middle())[1]).toBeCloseTo(y, 2);
    });
  }
  const wide = await second.evaluate(canvas => canvas.clientWidth);
  await page.mouse.move(phone.width / 2, phone.height / 2);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -200);
  await soon(async () =>
    expect(await second.evaluate(canvas => canvas.clientWidth)).toBeGreaterThan(1.3 * wide),
  );
  expect((await middle())[0]).toBeCloseTo(x, 2);

  // A wide screen can show a whole page, too, once the wheel has rested at one that is as wide as the screen.
  await page.setViewportSize({ width: 1366, height: 600 });
  const header = 48;
  await soon(async () => {
    await page.mouse.wheel(0, 200);
    await page.waitForTimeout(300);
    expect(await second.evaluate(canvas => canvas.clientHeight)).toBeLessThan(600 - header);
  });
});

function isDrawn(canvas: Element): boolean {
  const { width, height } = canvas as HTMLCanvasElement;
  const pixels = (canvas as HTMLCanvasElement).getContext('2d')?.getImageData(0, 0, width, height).data;
  return pixels?.some((value, at) => at % 4 < 3 && value < 100 && pixels[at - (at % 4) + 3] === 255) ?? false;
}

test('a phone that is folded while a tool runs still shows the button of the tool', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80', tablet);
  const tool = button(page, '移动面');
  await tool.tap();
  await page.setViewportSize({ width: 344, height: 882 });
  await soon(async () => {
    const box = await tool.boundingBox();
    expect(box && box.x + box.width).toBeLessThan(344);
  });
});

test('a picture that the graphics processor has lost for good is offered anew', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80');
  const canvas = page.locator('[data-testid=model-view] canvas');
  await canvas.evaluate((canvas: HTMLCanvasElement) =>
    canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context')?.loseContext(),
  );
  await page.getByText('三维画面无法恢复').waitFor();
  await button(page, '刷新页面').click();
  await soon(async () => {
    const isLost = await canvas.evaluate((canvas: HTMLCanvasElement) =>
      canvas.getContext('webgl2')?.isContextLost(),
    );
    expect(isLost).toBe(false);
  });
});
