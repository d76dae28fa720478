import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount } from '../service/main.ts';
import { openOnAndroid } from './android.ts';
import { button, onScreen, soon, test } from './app.ts';

async function signIn(page: Page) {
  await onScreen(page, 'Login');
  await page.getByPlaceholder('用户名/手机号').fill(demoAccount.username);
  await page.getByPlaceholder('密码').fill(demoAccount.password);
  await page.getByText('已阅读并同意我们的').click();
  await button(page, '登录').click();
  await onScreen(page, 'Home');
}

test("a document opens on a phone, whose page isn't at the service's own address", async ({ app }) => {
  const { page } = await openOnAndroid(app);
  await signIn(page);
  await page.getByText('任务', { exact: true }).click();
  await button(page, '文件转换').click();
  await page.locator('li:visible', { hasText: '成功' }).first().click();
  await page.locator('[data-route=Workspace] canvas').first().waitFor();
});

test('the web view shows the service alone, once its page is there', async ({ app }) => {
  const calls: [name: string, request: { id?: string; url?: string }][] = [];
  const answering = (name: string, answer?: object) => (request: object) => {
    calls.push([name, request]);
    return answer;
  };
  const { page, emit } = await openOnAndroid(app, {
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
