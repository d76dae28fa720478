import { readFileSync } from 'node:fs';
import { expect } from 'vitest';
import { findDocument } from '../service/documents.ts';
import { encryptedPdf } from '../service/pdf/encryptedPdf.ts';
import { type App, addressOf, button, onScreen, phone, signedIn, soon, test } from './app.ts';
import { openOnPhone, signIn } from './phonePackage.ts';

const plate = readFileSync('service/cad/plate.step');
const file = {
  name: '齿轮箱 端盖.step',
  mimeType: 'application/step',
  // Blanks at its end make the file large enough to be seen on its way.
  buffer: Buffer.concat([plate, Buffer.alloc(6_000_000, ' ')]),
};

async function importFile(app: App, size = phone, chosen = file, opened = signedIn(app, size)) {
  const page = await opened;
  // The clock runs as usual until a test moves it forward.
  await page.clock.install();
  const network = await page.context().newCDPSession(page);
  // The upload has to be slow enough for its progress to be seen.
  const line = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: 4_000_000 };
  await network.send('Network.emulateNetworkConditions', line);
  await page.getByText('项目', { exact: true }).first().waitFor();
  await button(page, '新建').click();
  await button(page, '导入').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page.getByRole('dialog'), '导入').click();
  const picker = await chooser;
  // iPhones would forget a field that stands nowhere.
  expect(await picker.element().evaluate(field => field.isConnected)).toBe(true);
  await picker.setFiles(chosen);
  return page;
}

test('a file goes up with its true progress, is converted, stands first in the list and opens', async ({
  app,
}) => {
  // The folders above it fill the screen.
  const page = await importFile(app, { width: 360, height: 640 });
  const banner = page.getByRole('status').filter({ hasText: file.name });
  const shares = new Set<number>();
  while (!(await banner.getByText('正在转换中').isVisible())) {
    const share = /(\d+)%/.exec((await banner.textContent().catch(() => '')) ?? '')?.[1];
    if (share) shares.add(Number(share));
    await page.waitForTimeout(30);
  }
  expect([...shares].filter(share => share > 5 && share < 95).length).toBeGreaterThan(2);
  expect([...shares]).toEqual([...shares].sort((a, b) => a - b));

  await banner.getByText('转换完成！').waitFor();
  const project = page.getByText('齿轮箱 端盖', { exact: true });
  await soon(async () => expect((await project.boundingBox())?.y).toBeLessThan(560));
  await banner.waitFor({ state: 'detached' });
  expect(app.data.imports.get('1')).toHaveLength(1);

  await page.getByText('任务', { exact: true }).last().tap();
  await page.getByText('文件转换', { exact: true }).tap();
  await page.getByText(file.name, { exact: true }).tap();
  await button(page, '特征面板').tap();
  await page.getByText('导入1').waitFor();
});

test('whoever opens a file before it is converted needs only ask again', async ({ app }) => {
  const address = addressOf(app, '法兰连接组件');
  const document = findDocument(app.data, address.split('/').pop() ?? '');
  Object.assign(document ?? {}, { documentType: 'ToConvertDocument' });
  const page = await signedIn(app);
  await page.goto(address);
  await page.getByText('无法打开').waitFor();
  Object.assign(document ?? {}, { documentType: 'AssemblyDocument' });
  await button(page, '刷新页面').tap();
  await button(page, '装配面板').waitFor();
});

test('an upload that breaks off says so, and the next import can start at once', async ({ app }) => {
  app.server.faults.push({ path: '/importModelAsProject', cut: true });
  const page = await importFile(app);
  await page.getByText('上传失败，请稍后再试！').waitFor();
  await button(page, '新建').click();
  await button(page, '导入').click();
  await page.getByText('今日剩余导入次数').waitFor();
});

test.for(['项目', '任务', '我的'])(
  'a file that cannot be converted is told of once, also under "%s"',
  async (tab, { app }) => {
    const page = await importFile(app, phone, { ...file, buffer: Buffer.from('x') });
    await page.getByRole('tab', { name: tab }).tap();
    const told = page.getByText('转换失败').filter({ visible: true });
    await told.waitFor();
    expect(await told.count()).toBe(1);
    expect(await page.getByRole('status').filter({ has: told }).textContent()).toContain(file.name);
  },
);

test('an upload during which the session lapses goes out again with a new one', async ({ app }) => {
  const page = await app.open();
  await signIn(page);
  const before = app.data.projects.length;
  await page.route(
    '**/importModelAsProject',
    route => {
      app.data.sessions.clear();
      return route.continue();
    },
    { times: 1 },
  );
  await importFile(app, phone, file, Promise.resolve(page));
  await page.getByText('齿轮箱 端盖', { exact: true }).waitFor();
  expect(app.data.projects).toHaveLength(before + 1);
});

test('an upload that stands still ends after a minute', async ({ app }) => {
  app.server.faults.push({ path: '/importModelAsProject', delay: 20_000 });
  const page = await importFile(app);
  await page.getByText('%').waitFor();
  // The service reads nothing, so the file gets stuck on its way.
  await page.waitForTimeout(2500);
  await page.clock.fastForward(61_000);
  await page.getByText('上传失败，请稍后再试！').waitFor();
});

test('a file that has arrived may take the service minutes', async ({ app }) => {
  app.server.faults.push({ path: '/importPdfAsProject', delay: 6000 });
  const page = await importFile(app, phone, { ...file, name: '说明书.pdf', buffer: encryptedPdf(false) });
  await soon(() => expect(app.server.log).toContain('POST /prod/importPdfAsProject'));
  // The page hears a moment later that all has gone out.
  await page.waitForTimeout(1500);
  await page.clock.fastForward(120_000);
  await page.locator('li', { hasText: '说明书' }).waitFor();
  expect(await page.getByText('上传失败').count()).toBe(0);
});

test.for([
  ['android', 'content://downloads/document/1000', []],
  // iOS makes a copy, which would stay in backups.
  ['ios', 'file:///Documents/Inbox/1000', ['file:///Documents/Inbox/1000']],
] as const)(
  'a file that another app hands over on %s comes in as a project',
  async ([system, address, gone], { app }) => {
    const deleted: string[] = [];
    const { page, emit } = await openOnPhone(app, system, {
      Filesystem: {
        stat: () => ({ name: '阀体,二版.step', size: 20.9 * 1024 ** 2 }),
        deleteFile: ({ path }: { path: string }) => void deleted.push(path),
      },
    });
    await page.route('**/_capacitor_*_/**/1000', route => route.fulfill({ body: plate }));
    if (system === 'ios') await button(page, '同意').click();
    await signIn(page);
    await page.getByText('公开项目').click();
    await page.locator('li:visible').first().getByRole('button').first().click();
    await onScreen(page, 'DocumentList');

    // WeChat's answers come in by the same event and must not be taken for a file.
    await emit('App', 'appUrlOpen', { url: 'wx1234://oauth?code=1' });
    await emit('App', 'appUrlOpen', { url: address });
    await button(page.getByRole('dialog'), '导入').click();
    await onScreen(page, 'Home');
    await page.getByRole('status').filter({ hasText: '阀体,二版.step' }).getByText('转换完成！').waitFor();
    await page.getByText('阀体,二版', { exact: true }).waitFor();
    expect(deleted).toEqual(gone);
  },
);
