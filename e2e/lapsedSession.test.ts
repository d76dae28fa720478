import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount } from '../service/main.ts';
import {
  type App,
  addressOf,
  button,
  onScreen,
  presentView,
  signedIn,
  soon,
  unseen as test,
  top,
} from './app.ts';

const requestsTo = ({ server }: App, path: string) => server.log.filter(line => line.endsWith(path)).length;

async function signIn(page: Page, username = demoAccount.username) {
  await onScreen(page, 'Login');
  await page.getByPlaceholder('用户名/手机号').fill(username);
  await page.getByPlaceholder('密码').fill(demoAccount.password);
  await page.getByText('已阅读并同意我们的').click();
  await button(page, '登录').click();
}

/** Has no stored record: his session can't be renewed without him. */
async function inFolder(app: App) {
  const page = await signedIn(app);
  await page.getByText('减速器系列').click();
  await onScreen(page, 'FolderList');
  await top(page).locator('li').first().waitFor();
  return page;
}

test('a lapsed session is renewed once for all who were refused, and the user notices nothing', async ({
  app,
}) => {
  const page = await app.open();
  await signIn(page);
  await page.locator('li:visible').first().waitFor();
  app.data.sessions.clear();
  const before = requestsTo(app, '/account/login');
  await page.getByText('减速器系列').click();
  await onScreen(page, 'FolderList');
  await top(page).locator('li').first().waitFor();
  expect(requestsTo(app, '/account/login') - before).toBe(1);
});

test('who can only sign in by hand comes back to his dialog, and what he asked for is done', async ({
  app,
}) => {
  const page = await inFolder(app);
  await button(top(page), '新建').click();
  await button(page, '项目').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('textbox').fill('泵体');
  app.data.sessions.clear();
  await button(dialog, '确定').click();
  await onScreen(page, 'Login');
  // No way leads back to what the service refuses.
  expect(await top(page).getByLabel('返回').count()).toBe(0);
  // The answer that says who has signed in gets lost.
  app.server.faults.push({
    path: '/account/info',
    reply: new Response('Bad Gateway', { status: 502 }),
    times: 1,
  });
  await signIn(page);
  await onScreen(page, 'FolderList');
  await top(page).getByText('泵体').waitFor();
  expect(await dialog.count()).toBe(0);
  await page.goBack();
  await onScreen(page, 'Home');
});

test('loading a document anew gets past a lapsed session, by itself or by way of the sign-in', async ({
  app,
}) => {
  const model = (page: Page) => page.locator('[data-testid=model-view]');
  const loadAnew = async (page: Page) => {
    const isGone = await presentView(page);
    // The socket breaks when the phone wakes up.
    app.server.faults.push({ path: '/getSession', cut: true, times: 1 });
    app.data.sessions.clear();
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await button(page, '刷新页面').click();
    await isGone();
  };
  const page = await app.open();
  await signIn(page);
  await onScreen(page, 'Home');
  await page.goto(addressOf(app, '法兰盘 DN80'));
  await loadAnew(page);
  await model(page).waitFor();
  // He may still change what is his.
  await button(page, '移动面').waitFor();
  expect(await button(page, '刷新页面').count()).toBe(0);

  // Without the stored record the app can't sign in by itself.
  await page.evaluate(() => localStorage.clear());
  await loadAnew(page);
  await signIn(page);
  await onScreen(page, 'Workspace');
  await button(page, '移动面').waitFor();
  expect(await button(page, '刷新页面').count()).toBe(0);
});

test('another user who signs in after a lapse finds nothing of the one before, in no tab', async ({
  app,
}) => {
  const page = await inFolder(app);
  const other = await page.context().newPage();
  await other.goto(app.address);
  await other.getByText('减速器系列').waitFor();
  app.data.sessions.clear();
  await page.clock.install();
  // The phone has slept: time has passed, but no timer has run.
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await signIn(page, 'zhoumin');
  await onScreen(page, 'Home');
  expect(await page.locator('[data-route]').count()).toBe(1);
  await page.getByText('我的', { exact: true }).last().click();
  await page.getByText('周敏').waitFor();
  await other.getByText('减速器系列').waitFor({ state: 'detached' });
  await other.getByText('供应商来图').waitFor();

  // So it is when somebody signs in with the code of the web client.
  await page.goto(`${app.address}/account/login`);
  for (const code of app.data.webSignIns.values())
    Object.assign(code, { scannedBy: demoAccount.id, confirmed: true });
  await other.getByText('减速器系列').waitFor();
  // The password of the one before signs nobody in any more.
  app.data.sessions.clear();
  await other.reload();
  await onScreen(other, 'Login');
});

test('while somebody signs in in another tab, nothing that this one asks for reaches his account', async ({
  app,
}) => {
  const page = await signedIn(app);
  const [other, withDocument] = [await page.context().newPage(), await page.context().newPage()];
  await withDocument.goto(addressOf(app, '法兰盘 DN80'));
  await button(withDocument, '移动面').waitFor();
  // This tab doesn't hear of the other one.
  await page.evaluate(() => addEventListener('storage', event => event.stopImmediatePropagation(), true));
  await page.getByLabel('搜索').click();
  await page.getByPlaceholder('搜索的项目名称').fill('器');
  // The other tab can't find out who is there.
  app.server.faults.push({ path: '/account/info', reply: { code: 500 } });
  await other.goto(app.address);
  await onScreen(other, 'Login');
  app.server.faults = [{ path: '/prod/', delay: 300 }];
  const askers: unknown[] = [];
  app.server.http.on('request', ({ url, headers }) => {
    const [, session = ''] = /session=([^;]*)/.exec(headers.cookie ?? '') ?? [];
    if (/\/(search\/|saveThumbnail)/.test(url ?? '')) askers.push(app.data.sessions.get(session));
  });
  await page.evaluate(() => {
    const search = document.querySelector<HTMLElement>('[aria-label=搜索]');
    setInterval(() => search?.click(), 10);
  });
  await signIn(other, 'zhoumin');
  await page.getByText('供应商来图').waitFor();
  expect(new Set(askers)).toEqual(new Set([demoAccount.id]));
});

test('a service in trouble sends nobody to the sign-in, however long it lasts', async ({ app }) => {
  const page = await inFolder(app);
  app.server.faults.push({ path: '/prod/', reply: { code: 500, message: '服务异常' } });
  const before = requestsTo(app, '/account/info');
  await page.clock.install();
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await soon(() => expect(requestsTo(app, '/account/info')).toBeGreaterThan(before + 1));
  await page.goBack();
  await page.getByText('服务异常').waitFor();
  await onScreen(page, 'Home');
});
