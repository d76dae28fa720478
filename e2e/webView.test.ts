import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { phone, signedIn, soon, test } from './app.ts';
import { loadOnDevice } from './device.ts';
import { openOnPhone, signIn } from './phonePackage.ts';

async function openFeedback(page: Page) {
  await page.getByRole('button', { name: '帮助' }).click();
  await page.getByText('问题反馈').click();
  await page.waitForSelector('[data-route=ToWeb]');
}
const frameAddress = (page: Page) => page.frames()[1]?.url() ?? '';

test('a press on a document opens it in the web workspace, and one back press leaves it', async ({ app }) => {
  const page = await signedIn(app);
  await page.getByText('行星减速器').first().click();
  await page.getByText('法兰盘 DN80').click();
  const frame = page.frameLocator('iframe');
  await frame.locator('[data-route=Workspace] canvas').first().waitFor();
  expect(frameAddress(page)).toContain('?app=');
  // The web view has a header already, so the page in it shows none.
  expect(await frame.locator('header').count()).toBe(0);
  // Nor does it open itself in another web view.
  await frame.getByLabel('特征面板').tap();
  await frame.getByRole('region', { name: '特征面板' }).waitFor();
  expect(await frame.getByText('编辑', { exact: true }).count()).toBe(0);
  await page.goBack();
  await page.waitForSelector('[data-route=DocumentList][data-place=top]');
});

test('each opening signs the page in with a token of its own, which is good once', async ({ app }) => {
  const page = await signedIn(app);
  await openFeedback(page);
  await soon(() => expect(frameAddress(page)).toContain('?app='));
  const first = frameAddress(page);
  await page.getByLabel('返回').click();
  await openFeedback(page);
  await soon(() => expect(frameAddress(page)).toContain('?app='));
  expect(frameAddress(page)).not.toBe(first);

  app.data.webTokens.set('fresh', '1');
  const stranger = await app.open(phone, '/feedback?app=fresh');
  await stranger.getByText('当前用户：demo').waitFor();
  const late = await app.open(phone, '/feedback?app=fresh');
  await late.getByText('未登录').waitFor();
});

test('without a token the page stays open as it is', async ({ app }) => {
  app.server.faults.push({ path: '/appWebViewLoginToken', reply: { code: 500, message: '' } });
  const page = await signedIn(app);
  await openFeedback(page);
  await page.frameLocator('iframe').getByRole('heading', { name: '问题反馈' }).waitFor();
  expect(frameAddress(page)).toBe(`${app.address}/feedback`);
});

test('a token that comes late leaves the page alone in which the user is at work', async ({ app }) => {
  app.server.faults.push({ path: '/appWebViewLoginToken', delay: 2500 });
  const page = await signedIn(app);
  const token = page.waitForResponse(/appWebViewLoginToken/);
  await openFeedback(page);
  const text = page.frameLocator('iframe').getByLabel('问题描述');
  await text.fill('导入后颜色不对');
  await token;
  await page.waitForTimeout(300);
  expect(await text.inputValue()).toBe('导入后颜色不对');
  await page.frameLocator('iframe').getByText('当前用户：demo').waitFor();
  await page.frameLocator('iframe').getByText('提交').click();
  await page.frameLocator('iframe').getByText('感谢您的反馈！').waitFor();
  expect(app.data.feedback).toEqual([{ userId: '1', text: '导入后颜色不对' }]);
});

test('on a phone, a late token signs in only a page that does not know the user', async ({ app }) => {
  const scripts: string[] = [];
  const { page } = await openOnPhone(app, 'android', {
    InAppBrowser: {
      openWebView: () => ({ id: 'view' }),
      executeScript: ({ code }: { code: string }) => void scripts.push(code),
      clearAllCookies() {},
    },
    PhoneModule: { forgetPages() {} },
  });
  await signIn(page);
  app.server.faults.push({ path: '/appWebViewLoginToken', delay: 2500 });
  await openFeedback(page);
  await soon(() => expect(scripts).toHaveLength(1));

  const [script = ''] = scripts;
  const host = `http://api.volmera.localhost:${new URL(app.address).port}`;
  const view = await (await app.open()).context().newPage();
  const run = async (session: string) => {
    await view.context().addCookies([{ name: 'session', value: session, url: host }]);
    await view.goto(`${host}/feedback`);
    await view.evaluate(script);
  };
  app.data.sessions.set('known', '1');
  await run('known');
  await view.waitForTimeout(500);
  expect(view.url()).toBe(`${host}/feedback`);
  await run('lapsed');
  await view.getByText('当前用户：demo').waitFor();
});

test("a phone's own web view stands below the header, in whole pixels", async ({ app }) => {
  const page = await signedIn(app);
  await loadOnDevice(page, 'android', { 'InAppBrowser.openWebView': { id: 'view' } });
  await page.locator('html').evaluate(root => root.style.setProperty('--safe-area-inset-top', '24.4px'));
  const opened = page.evaluate(
    () =>
      new Promise<object>(resolve => {
        const phone = Reflect.get(window, 'Capacitor');
        const answer = phone.nativePromise;
        phone.nativePromise = (plugin: string, method: string, request: object) => {
          if (method === 'openWebView') resolve(request);
          return answer(plugin, method, request);
        };
      }),
  );
  await openFeedback(page);
  expect(await opened).toMatchObject({ x: 0, y: 72, width: 390, height: 772 });
});
