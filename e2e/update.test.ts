import { expect } from 'vitest';
import { test } from './app.ts';
import { loadOnDevice } from './device.ts';

const newest = (version: string) => ({ path: 'newversion', reply: { version, info: '修复已知问题' } });

test('a minor update is offered until it is declined', async ({ app }) => {
  app.server.faults.push(newest('5.3.0'));
  const page = await app.open();
  await loadOnDevice(page, 'android', { 'App.getInfo': { version: '5.2.9' } });
  await page.getByText('5.3.0').waitFor();
  await page.getByRole('button', { name: '暂不更新' }).click();
  const checked = page.waitForResponse(/newversion/);
  await page.reload();
  await checked;
  await page.waitForTimeout(300);
  expect(await page.getByText('5.3.0').isVisible()).toBe(false);
});

test('a major update on Android has one way out: the market, which checks the package', async ({ app }) => {
  app.server.faults.push(newest('6.0.0'));
  const page = await app.open();
  await loadOnDevice(page, 'android', {
    'App.getInfo': { version: '5.2.9', id: 'com.volmera.app' },
    'AppLauncher.openUrl': { completed: false },
  });
  await page.getByRole('button', { name: '下载apk' }).click();
  await page.getByText('请在手机的应用商店中更新').waitFor();
  expect(await page.getByRole('button', { name: '暂不更新' }).count()).toBe(0);
});

test('a web host that never answers holds nothing up', async ({ app }) => {
  app.server.faults.push({ path: '/appversion/', delay: 60_000 });
  const page = await app.open();
  await loadOnDevice(page, 'android', { 'App.getInfo': { version: '1.0.0' } });
  await page.getByPlaceholder('用户名/手机号').fill('demo');
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.getByText('是否同意我们的协议政策?').waitFor();
});
