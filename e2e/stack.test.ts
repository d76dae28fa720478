import { expect } from 'vitest';
import { onScreen, signedIn, test, top } from './app.ts';
import { fingers } from './fingers.ts';

test('a screen below the top keeps its state, whichever way the user comes back', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  await page.getByText('我的', { exact: true }).click();
  const touch = await fingers(page);
  const ways = {
    arrow: () => top(page).getByLabel('返回').click(),
    browser: () => page.goBack(),
    swipe: () => touch([[5, 400]], [[60, 400]], [[140, 400]], [[240, 400]], []),
  };
  for (const way of Object.values(ways)) {
    await top(page).getByText('关于我们').click();
    await onScreen(page, 'About');
    await way();
    await onScreen(page, 'Home');
    expect(await top(page).getByText('退出登录').isVisible()).toBe(true);
  }
  expect(new URL(page.url()).pathname).toBe('/');
});
