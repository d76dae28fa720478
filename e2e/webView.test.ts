import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { phone, signedIn, soon, test } from './app.ts';
import { loadOnDevice } from './device.ts';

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
