import { expect } from 'vitest';
import { demoAccount } from '../service/main.ts';
import { signedIn, test } from './app.ts';

const { username, password } = demoAccount;

test('a password sign-in leads home, and the next cold start too', async ({ app }) => {
  const page = await app.open();
  await page.waitForSelector('[data-route=Login]');
  await page.getByPlaceholder('用户名/手机号').fill(username);
  await page.getByPlaceholder('密码').fill(password);
  await page.getByText('已阅读并同意我们的').click();
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.waitForSelector('[data-route=Home]');
  expect(await page.locator('[data-route]').count()).toBe(1);

  app.data.sessions.clear();
  await page.reload();
  await page.waitForSelector('[data-route=Home]');
});

test('a live session opens home at once', async ({ app }) => {
  const page = await signedIn(app);
  await page.waitForSelector('[data-route=Home]');
});
