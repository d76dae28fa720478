import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signedIn, test } from './app.ts';

const top = (page: Page) => page.locator('[data-place=top]');
const opened = (page: Page, route: string) => page.waitForSelector(`[data-place=top][data-route=${route}]`);

test('a screen below the top keeps its state, whichever way the user comes back', async ({ app }) => {
  const page = await signedIn(app);
  await opened(page, 'Home');
  await page.getByText('我的', { exact: true }).click();
  const ways = {
    arrow: () => top(page).getByLabel('返回').click(),
    browser: () => page.goBack(),
    swipe: () => swipeFromEdge(page),
  };
  for (const way of Object.values(ways)) {
    await top(page).getByText('关于我们').click();
    await opened(page, 'About');
    await way();
    await opened(page, 'Home');
    expect(await top(page).getByText('退出登录').isVisible()).toBe(true);
  }
  expect(new URL(page.url()).pathname).toBe('/');
});

async function swipeFromEdge(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: x === undefined ? [] : [{ x, y: 400 }] });
  await touch('touchStart', 5);
  for (const x of [60, 140, 240]) await touch('touchMove', x);
  await touch('touchEnd');
}
