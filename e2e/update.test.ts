import { expect } from 'vitest';
import { button, soon, test } from './app.ts';
import { loadOnDevice } from './device.ts';
import { openOnPhone } from './phonePackage.ts';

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

test("a major update on Android has one way out: the package, which must be this app's own", async ({
  app,
}) => {
  app.server.faults.push(newest('6.0.0'));
  const path = '/data/user/0/com.volmera.app/cache/Volmera.apk';
  let held = 'com.volmera.other';
  let arrive = () => {};
  const opened: object[] = [];
  const { page, emit } = await openOnPhone(app, 'android', {
    App: { getInfo: () => ({ version: '5.2.9', id: 'com.volmera.app' }) },
    Filesystem: {
      downloadFile: () =>
        new Promise(resolve => {
          arrive = () => resolve({ path });
        }),
    },
    PhoneModule: { appInPackage: () => ({ id: held }) },
    FileOpener: { open: (file: object) => void opened.push(file) },
  });
  const download = button(page, '下载apk');
  await download.click();
  expect(await button(page, '暂不更新').count()).toBe(0);
  await page.getByText('安装包正在下载 0%').waitFor();
  await emit('Filesystem', 'progress', { bytes: 43, contentLength: 100 });
  await page.getByText('安装包正在下载 43%').waitFor();
  arrive();
  await page.getByText('下载失败，请稍后再试！').waitFor();
  expect(opened).toEqual([]);

  held = 'com.volmera.app';
  await download.click();
  await page.getByText('安装包正在下载 0%').waitFor();
  arrive();
  await soon(() =>
    expect(opened).toEqual([{ filePath: path, contentType: 'application/vnd.android.package-archive' }]),
  );
});

test('a web host that never answers holds nothing up', async ({ app }) => {
  app.server.faults.push({ path: '/appversion/', delay: 60_000 });
  const page = await app.open();
  await loadOnDevice(page, 'android', { 'App.getInfo': { version: '1.0.0' } });
  await page.getByPlaceholder('用户名/手机号').fill('demo');
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.getByText('是否同意我们的协议政策?').waitFor();
});
