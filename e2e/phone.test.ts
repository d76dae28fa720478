import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { addressOf, button, onScreen, signedIn, soon, unseen as test } from './app.ts';
import { openOnPhone, signIn } from './phonePackage.ts';

const openConverted = async (page: Page) => {
  await page.getByText('任务', { exact: true }).click();
  await button(page, '文件转换').click();
  await page.locator('li:visible', { hasText: '成功' }).first().click();
};

test("a document opens on a phone, where the page isn't at the service's own address", async ({ app }) => {
  const { page } = await openOnPhone(app, 'android');
  await signIn(page);
  await openConverted(page);
  await page.locator('[data-route=Workspace] canvas').first().waitFor();
});

test('the projects are read while the splash is shown, once', async ({ app }) => {
  const { page } = await openOnPhone(app, 'android');
  await signIn(page);
  await page.getByText('减速器系列').waitFor();
  app.server.log.length = 0;
  await page.reload();
  const requests = () => app.server.log.filter(request => request.includes('/myprojects/'));
  await soon(() => expect(requests()).toHaveLength(1));
  expect(await page.locator('[data-route=StartUp]').count()).toBe(1);
  await onScreen(page, 'Home');
  await page.getByText('减速器系列').waitFor();
  expect(requests()).toHaveLength(1);
});

test('after a model was too large for the phone the app is back at the list and says so', async ({ app }) => {
  const { page } = await openOnPhone(app, 'android', {
    PhoneModule: { wasPageLost: () => ({ lost: true }) },
  });
  await page.getByText('手机内存不足').waitFor();
  await signIn(page);
});

test('iOS says so too, but not after the page was left as usual', async ({ app }) => {
  const { page } = await openOnPhone(app, 'ios');
  await button(page, '同意').click();
  await onScreen(page, 'Login');
  const told = page.getByText('手机内存不足');
  await page.reload();
  await onScreen(page, 'Login');
  await page.waitForTimeout(500);
  expect(await told.count()).toBe(0);
  // A page that is ended can't tidy up.
  await page.evaluate(() => {
    Storage.prototype.removeItem = () => {};
  });
  await page.reload();
  await told.waitFor();
});

test('on iOS the socket has the session handed over before it opens', async ({ app }) => {
  const events: string[] = [];
  const shareSession = () => void events.push('session');
  const { page } = await openOnPhone(app, 'ios', { PhoneModule: { shareSession } });
  page.on('websocket', () => events.push('socket'));
  await button(page, '同意').click();
  await signIn(page);
  await openConverted(page);
  await soon(() => expect(events).toEqual(['session', 'socket']));
});

test('a sign-out empties the caches of the phone, too, even when its storage is full', async ({ app }) => {
  const emptied: string[] = [];
  const note = (name: string) => () => void emptied.push(name);
  const { page } = await openOnPhone(app, 'android', {
    CapacitorCookies: { clearAllCookies: note('cookies') },
    InAppBrowser: { clearAllCookies: note('cookies of pages') },
    PhoneModule: { forgetPages: note('pages') },
  });
  await signIn(page);
  // A sign-in has emptied them for the next user.
  emptied.length = 0;
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await page.getByText('我的', { exact: true }).last().click();
  await button(page, '退出登录').click();
  await button(page, '确定').click();
  await soon(() => expect(new Set(emptied)).toEqual(new Set(['cookies', 'cookies of pages', 'pages'])));
});

test("WeChat's library starts only when somebody signs in with it", async ({ app }) => {
  const calls: string[] = [];
  const note = (name: string) => () => void calls.push(name);
  const { page } = await openOnPhone(app, 'android', {
    AppLauncher: { canOpenUrl: () => ({ value: true }) },
    CapacitorWechat: { initialize: note('start'), isInstalled: note('look'), auth: note('ask') },
  });
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  expect(calls).toEqual([]);
  await button(page, '微信').click();
  await soon(() => expect(calls).toEqual(['start', 'ask']));
});

test('the web view shows the service alone, once its page is there', async ({ app }) => {
  const calls: [name: string, request: { id?: string; url?: string }][] = [];
  const answering = (name: string, answer?: object) => (request: object) => {
    calls.push([name, request]);
    return answer;
  };
  const { page, emit } = await openOnPhone(app, 'android', {
    InAppBrowser: {
      openWebView: answering('open', { id: 'view' }),
      setUrl: answering('load'),
      close: answering('close'),
      show() {},
      updateDimensions() {},
      executeScript() {},
    },
    AppLauncher: { openUrl: answering('browser', { completed: true }) },
  });
  const follow = (id: string, url: string) => emit('InAppBrowser', 'urlChangeEvent', { id, url });
  await signIn(page);
  await button(page, '帮助').click();
  await page.getByText('问题反馈').click();
  const loading = page.locator('[data-route=ToWeb]').getByText('正在加载中...');
  await soon(() => expect(calls[0]).toMatchObject(['open', { hidden: true, preventDeeplink: true }]));
  expect(await loading.isVisible()).toBe(true);
  await emit('InAppBrowser', 'browserPageLoaded', { id: 'view' });
  await loading.waitFor({ state: 'hidden' });

  const own = `${calls[0]?.[1].url}`;
  const foreign = 'https://elsewhere.test/sign-in';
  await follow('view', own);
  await follow('view', foreign);
  await follow('new window', own);
  await soon(() =>
    expect(calls.slice(1)).toMatchObject([
      ['load', { id: 'view', url: own }],
      ['browser', { url: foreign }],
      ['close', { id: 'new window' }],
      ['load', { id: 'view', url: own }],
    ]),
  );
});

test('a document on the phone makes room for the sign-in when the session has lapsed', async ({ app }) => {
  const shown: boolean[] = [];
  const { page, emit } = await openOnPhone(app, 'android', {
    InAppBrowser: {
      openWebView: () => ({ id: 'view' }),
      show: () => void shown.push(true),
      hide: () => void shown.push(false),
      updateDimensions() {},
      executeScript() {},
      setUrl() {},
      clearAllCookies() {},
    },
    PhoneModule: { forgetPages() {} },
  });
  await signIn(page);
  await button(page, '帮助').click();
  await page.getByText('问题反馈').click();
  await onScreen(page, 'ToWeb');
  await soon(async () => {
    await emit('InAppBrowser', 'browserPageLoaded', { id: 'view' });
    expect(shown).toEqual([true]);
  });

  for (const user of app.data.users) user.password = 'changed';
  app.data.sessions.clear();
  await page.clock.install({ time: Date.now() + 3_600_000 });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await onScreen(page, 'Login');
  await soon(() => expect(shown).toEqual([true, false]));
});

test('what the user was at when the system ended the app is not lost, and goes with the sign-out', async ({
  app,
}) => {
  const page = await signedIn(app);
  const openComments = async () => {
    await page.goto(addressOf(app, '法兰盘 DN80'));
    await button(page, '注释').click();
    return page.getByRole('textbox');
  };
  const written = await openComments();
  await written.fill('壁厚不足');
  await page.waitForFunction(() => localStorage.getItem('volmera.drafts'));
  const kept = await openComments();
  await soon(async () => expect(await kept.inputValue()).toBe('壁厚不足'));

  await page.goto(app.address);
  const network = await page.context().newCDPSession(page);
  app.server.faults = [{ path: '/importModelAsProject', delay: 60_000 }];
  for (const [uploadThroughput, end] of [
    [100_000, '没有上传完成，请重新导入'],
    [-1, '可能已经上传，请先查看'],
  ] as const) {
    const line = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput };
    await network.send('Network.emulateNetworkConditions', line);
    await button(page, '新建').click();
    await button(page, '导入').click();
    const chooser = page.waitForEvent('filechooser');
    await button(page.getByRole('dialog'), '导入').click();
    await (await chooser).setFiles({
      name: '端盖.step',
      mimeType: 'application/step',
      buffer: Buffer.alloc(1_000_000),
    });
    await page.getByText('%').waitFor();
    // The page hears a moment later that all has gone out.
    await page.waitForTimeout(1000);
    await page.reload();
    await page.getByText(`“端盖.step”${end}`).waitFor();
  }

  await page.getByText('我的', { exact: true }).last().click();
  await button(page, '退出登录').click();
  await button(page, '确定').click();
  await onScreen(page, 'Login');
  await signIn(page);
  expect(await (await openComments()).inputValue()).toBe('');
});
