import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, soon, test } from './app.ts';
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
