import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount, smsCode } from '../service/main.ts';
import {
  type App,
  addressOf,
  beforeAnswer,
  button,
  onScreen,
  openDocument,
  signedIn,
  soon,
  test,
} from './app.ts';
import { loadOnDevice, weChat } from './device.ts';
import { openOnPhone } from './phonePackage.ts';

const press = (page: Page, name: string) => button(page, name).click();

async function fillIn(page: Page, username = demoAccount.username) {
  await onScreen(page, 'Login');
  await page.getByPlaceholder('用户名/手机号').fill(username);
  await page.getByPlaceholder('密码').fill(demoAccount.password);
  await page.getByText('已阅读并同意我们的').click();
}

async function signIn(page: Page, username?: string) {
  await fillIn(page, username);
  await press(page, '登录');
  await onScreen(page, 'Home');
}

async function signOut(page: Page) {
  await page.getByText('我的', { exact: true }).last().click();
  await press(page, '退出登录');
  await press(page, '确定');
  await onScreen(page, 'Login');
}

/** A second person with the same password. */
function addColleague({ data }: App) {
  const [demo] = data.users;
  if (demo) data.users.push({ ...demo, id: '2', username: 'colleague', nickname: '王工', thirdParties: {} });
}

test('a password sign-in leads home, and the next cold start too', async ({ app }) => {
  const page = await app.open();
  await fillIn(page);
  await page.getByPlaceholder('密码').press('Enter');
  await onScreen(page, 'Home');
  expect(await page.locator('[data-route]').count()).toBe(1);
  app.data.sessions.clear();
  await page.reload();
  await onScreen(page, 'Home');
});

test('a phone number signs in as contacts write it, and so does a name that begins with one', async ({
  app,
}) => {
  const [demo] = app.data.users;
  if (demo) app.data.users.push({ ...demo, id: '2', username: `${demo.phoneNumber}-01`, phoneNumber: '' });
  const page = await app.open();
  await signIn(page, '+86 138-0000-0001');
  await signOut(page);
  await onScreen(page, 'Login');
  await fillIn(page, '');
  await page.getByPlaceholder('用户名/手机号').pressSequentially('13800000001-01');
  await press(page, '登录');
  await onScreen(page, 'Home');
});

test('a live session opens home with one question to the service', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  expect(app.server.log.filter(path => path.includes('/account/login'))).toEqual([]);
});

test('a service that falls silent at the start leads to the sign-in, which waits for nothing old', async ({
  app,
}) => {
  const page = await app.open();
  await signIn(page);
  app.data.sessions.clear();
  app.server.faults.push({ path: '/account/login', delay: 60_000, times: 1 });
  await page.clock.install();
  await page.reload();
  await expect.poll(() => app.server.log.filter(path => path.includes('/account/login')).length).toBe(2);
  await page.clock.fastForward(16_000);
  await signIn(page);
});

test.for([
  ['is silent', { delay: 60_000, times: 1 }],
  ['refuses everything', { reply: { code: 500, message: '服务异常' }, times: 2 }],
] as const)(
  'who comes for a document while the service %s can ask again, and is still signed in',
  async ([, fault], { app }) => {
    const page = await openDocument(app, '法兰盘 DN80');
    await page.getByTestId('model-view').waitFor();
    const trouble = { path: '/account/info', ...fault };
    app.server.faults.push(trouble);
    await page.clock.install();
    await page.reload();
    await expect.poll(() => trouble.times).toBeLessThan(fault.times);
    await page.clock.fastForward(16_000);
    await page.getByText('没有收到答复').waitFor();
    await press(page, '重新加载');
    await page.getByTestId('model-view').waitFor();
  },
);

test('who has to sign in first comes to the document that he was sent', async ({ app }) => {
  const page = await app.open();
  await page.goto(addressOf(app, '法兰盘 DN80'));
  await fillIn(page);
  await press(page, '登录');
  await page.getByTestId('model-view').waitFor();
  expect(await page.locator('[data-route]').count()).toBe(1);
});

test('an SMS code signs in and leaves no record of whoever was here before', async ({ app }) => {
  const page = await app.open();
  await signIn(page);
  app.data.sessions.clear();
  app.server.faults.push({ path: '/account/login', reply: { code: 400 }, times: 1 });
  await page.reload();
  await onScreen(page, 'Login');
  await page.getByText('短信验证码登录').click();
  await page.getByPlaceholder('手机号').fill('13800000001');
  await press(page, '发送短信');
  await page.getByText('s后重新获取').waitFor();
  await page.getByPlaceholder('验证码').fill(smsCode);
  await page.getByText('已阅读并同意我们的').click();
  await press(page, '登录');
  await onScreen(page, 'Home');
  app.data.sessions.clear();
  await page.reload();
  await onScreen(page, 'Login');
});

test('a session that is being renewed at sign-out comes back neither to nobody nor to the next user', async ({
  app,
}) => {
  addColleague(app);
  const page = await app.open();
  await page.clock.install();
  await signIn(page);
  // A list that is still being asked for would begin the renewal earlier, and the clock would break that off.
  await page.reload({ waitUntil: 'networkidle' });
  app.data.sessions.clear();
  app.server.faults.push({ path: '/account/login', delay: 1500, times: 1 });
  await page.clock.fastForward(300_000);
  await expect.poll(() => app.server.log.filter(path => path.includes('/account/login')).length).toBe(2);
  await signOut(page);
  await signIn(page, 'colleague');
  await page.getByText('我的', { exact: true }).last().click();
  await page.getByText('王工').waitFor();
  await page.reload();
  await page.getByText('我的', { exact: true }).last().click();
  await page.getByText('王工').waitFor();
  await signOut(page);
  await page.reload();
  await onScreen(page, 'Login');
});

test('a session that lapsed while the phone slept is renewed as soon as the user is back', async ({
  app,
}) => {
  const page = await app.open();
  await page.clock.install();
  await signIn(page);
  app.data.sessions.clear();
  // Time has passed, but no timer has run.
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect.poll(() => app.data.sessions.size).toBe(1);
});

test('the next user sees neither the lists nor the import of the one before', async ({ app }) => {
  addColleague(app);
  const page = await signedIn(app);
  const rows = page.locator('li:visible');
  await press(page, '新建');
  await press(page, '导入');
  const chooser = page.waitForEvent('filechooser');
  await button(page.getByRole('dialog'), '导入').click();
  await (await chooser).setFiles({
    name: '泵盖.step',
    mimeType: '',
    buffer: readFileSync('service/cad/plate.step'),
  });
  await page.getByText('正在转换中').waitFor();
  await press(page, '已与我分享');
  await rows.first().waitFor();

  await signOut(page);
  await signIn(page, 'colleague');
  app.server.faults.push({ path: '/sharedprojects', delay: 800 });
  await press(page, '已与我分享');
  // Sorting draws the list again, which would show rows of the user before if any were left.
  await press(page, '排序');
  await page.getByText('名称', { exact: true }).click();
  expect(await rows.count()).toBe(0);
  await page.locator(':visible', { hasText: '暂无数据' }).first().waitFor();
  await soon(() => expect(app.data.tasks[0]?.status).toBe('SUCCESS'));
  // The app asks for the result every two seconds.
  await page.waitForTimeout(2500);
  expect(await page.getByText('泵盖').count()).toBe(0);
  expect(app.data.imports.get('2')).toBeUndefined();
});

test('a file that goes up counts as lost in no other tab, and when it is, only its user reads it', async ({
  app,
}) => {
  addColleague(app);
  const page = await app.open();
  await signIn(page);
  const network = await page.context().newCDPSession(page);
  const line = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: 50_000 };
  await network.send('Network.emulateNetworkConditions', line);
  await press(page, '新建');
  await press(page, '导入');
  const chooser = page.waitForEvent('filechooser');
  await button(page.getByRole('dialog'), '导入').click();
  await (await chooser).setFiles({ name: '泵盖.step', mimeType: '', buffer: Buffer.alloc(3_000_000) });
  await page.getByText('%').waitFor();

  const other = await page.context().newPage();
  await other.goto(app.address);
  const readsNothing = async () => {
    await onScreen(other, 'Home');
    await other.waitForTimeout(1000);
    expect(await other.getByText('泵盖').count()).toBe(0);
  };
  await readsNothing();
  await signOut(other);
  await signIn(other, 'colleague');
  await readsNothing();
  await signOut(other);
  await signIn(other);
  await other.getByText('“泵盖.step”没有上传完成，请重新导入').waitFor();
});

test('a WeChat account without an account here registers or binds; one with an account signs in', async ({
  app,
}) => {
  const page = await app.open();
  const auth = { code: 'wx-of-nobody' };
  await loadOnDevice(page, 'ios', {
    ...weChat,
    'CapacitorWechat.auth': auth,
  });
  await press(page, '同意');
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, '微信');
  await press(page, '注册账号');
  await onScreen(page, 'Register');
  expect(await page.getByPlaceholder('密码').count()).toBe(0);

  const [demo] = app.data.users;
  if (demo) demo.thirdParties[1] = auth.code;
  await page.reload();
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, '微信');
  await onScreen(page, 'Home');
});

test('an Apple account signs in on iOS; one that belongs to nobody may register', async ({ app }) => {
  const page = await app.open();
  const user = 'apple-user';
  await loadOnDevice(page, 'ios', { 'PhoneModule.askApple': { user } });
  await press(page, '同意');
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, 'Apple');
  await press(page, '注册账号');
  await onScreen(page, 'Register');

  const [demo] = app.data.users;
  if (demo) demo.thirdParties[2] = user;
  await page.reload();
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, 'Apple');
  await onScreen(page, 'Home');
});

test("an answer of WeChat that belongs to somebody else's request is dropped", async ({ app }) => {
  const page = await app.open();
  await loadOnDevice(page, 'android', {
    ...weChat,
    'CapacitorWechat.auth': { code: 'wx-of-another', state: 'guessed' },
  });
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, '微信');
  await page.waitForTimeout(300);
  expect(app.server.log.filter(path => path.includes('thirdparty'))).toEqual([]);
});

test('a registration takes no WeChat account of an older attempt', async ({ app }) => {
  const page = await app.open();
  const auth = { code: 'wx-of-nobody' };
  const device = { ...weChat, 'CapacitorWechat.auth': auth };
  await loadOnDevice(page, 'ios', device);
  await press(page, '同意');
  const decline = async () => {
    await page.evaluate(() => void Object.assign(window, { declined: 'CapacitorWechat.auth' }));
    await press(page, '微信');
  };
  const failWithPassword = async () => {
    await page.getByPlaceholder('用户名/手机号').fill('nobody');
    await page.getByPlaceholder('密码').fill('wrong');
    await press(page, '登录');
    await page.getByText('用户名或密码错误').waitFor();
  };
  for (const nextAttempt of [decline, failWithPassword]) {
    await page.getByText('已阅读并同意我们的').click();
    await page.evaluate(() => void Object.assign(window, { declined: '' }));
    await press(page, '微信');
    await page.getByRole('dialog').getByLabel('关闭').last().click();
    await nextAttempt();
    await press(page, '还没注册？');
    await onScreen(page, 'Register');
    await page.getByPlaceholder('确认密码').waitFor();
    await page.getByText('已有账号，去登陆').click();
    await onScreen(page, 'Login');
  }
});

test.for([
  ['in a browser', (app: App) => app.open()],
  // A phone's own HTTP can't be broken off, so the cookie of the first user comes after all.
  ['on a phone', async (app: App) => (await openOnPhone(app, 'android')).page],
] as const)(
  '%s a sign-in that nobody answers ends, and leaves the session to the next user',
  async ([, open], { app }) => {
    addColleague(app);
    const page = await open(app);
    await onScreen(page, 'Login');
    await page.clock.install();
    app.server.faults.push({ path: '/account/login', delay: 5000, times: 1 });
    await fillIn(page);
    await press(page, '登录');
    await expect.poll(() => app.server.log.filter(path => path.includes('/account/login')).length).toBe(1);
    await page.clock.fastForward(16_000);
    await page.getByText('操作失败，请稍后再试').waitFor();
    await page.getByPlaceholder('用户名/手机号').fill('colleague');
    await press(page, '登录');
    await onScreen(page, 'Home');
    await page.waitForTimeout(6000);
    await page.reload();
    await page.getByText('我的', { exact: true }).last().click();
    await page.getByText('王工').waitFor();
  },
);

test('a sign-in that is answered after the user has gone to another screen still counts', async ({ app }) => {
  const page = await app.open();
  await fillIn(page);
  await beforeAnswer(page, '/account/login', async () => {
    await press(page, '忘记密码');
    await onScreen(page, 'ForgetPassword');
  });
  await press(page, '登录');
  await onScreen(page, 'Home');
});

test('iOS asks for the consent until it is given', async ({ app }) => {
  const page = await app.open();
  await loadOnDevice(page, 'ios');
  await press(page, '不同意');
  await page.reload();
  await press(page, '《隐私政策》');
  await onScreen(page, 'PrivacyAgreement');
  await page.getByLabel('返回').click();
  await press(page, '同意');
  await onScreen(page, 'Login');
  await page.reload();
  await onScreen(page, 'Login');
});

test('on iOS, which keeps the keychain of a deleted app, a new installation knows no former user', async ({
  app,
}) => {
  const page = await app.open();
  await loadOnDevice(page, 'ios');
  await press(page, '同意');
  await signIn(page);
  await page.reload();
  await onScreen(page, 'Home');
  await page.context().clearCookies();
  await page.evaluate(() => localStorage.removeItem('volmera.installed'));
  await page.reload();
  await press(page, '同意');
  await onScreen(page, 'Login');
});

test('a user stays signed out even when the phone does not delete the stored record', async ({ app }) => {
  const page = await app.open();
  await loadOnDevice(page, 'ios');
  await press(page, '同意');
  await signIn(page);
  await page.evaluate(() => void Object.assign(window, { declined: 'SecureStorage.internalRemoveItem' }));
  await signOut(page);
  await page.reload();
  await onScreen(page, 'Login');
});

test('a user stays signed out in a browser that keeps the session from pages', async ({ app }) => {
  const page = await signedIn(app);
  const [cookie] = await page.context().cookies();
  if (cookie) await page.context().addCookies([{ ...cookie, httpOnly: true }]);
  await signOut(page);
  await page.reload();
  await onScreen(page, 'Login');
  // What older versions kept of it counts, too.
  await page.evaluate(() => {
    localStorage.clear();
    localStorage.setItem('volmera.signedOut', 'yes');
  });
  await page.reload();
  await onScreen(page, 'Login');
  await signIn(page);
  await page.reload();
  await onScreen(page, 'Home');
});

test('with full storage nothing of the user stays, though no document was opened since the start', async ({
  app,
}) => {
  const page = await app.open();
  await signIn(page);
  await page.evaluate(
    () =>
      new Promise<void>(resolve => {
        const opened = indexedDB.open('localDB', 5);
        opened.onupgradeneeded = () => opened.result.createObjectStore('documents', { keyPath: 'id' });
        opened.onsuccess = () => {
          const change = opened.result.transaction('documents', 'readwrite');
          change.objectStore('documents').put({ id: 'a model' });
          change.oncomplete = () => resolve(opened.result.close());
        };
      }),
  );
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await signOut(page);
  const left = await page.evaluate(
    () =>
      new Promise(resolve => {
        const opened = indexedDB.open('localDB');
        opened.onsuccess = () => {
          const models = opened.result.transaction('documents').objectStore('documents').count();
          models.onsuccess = () => resolve([models.result, localStorage.getItem('volmera.login')]);
        };
      }),
  );
  expect(left).toEqual([0, null]);
});

test('with storage that was full before, no tab works for another user, and who signs out stays signed out', async ({
  app,
}) => {
  addColleague(app);
  const page = await app.open();
  await page.context().addInitScript(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await page.reload();
  const other = await page.context().newPage();
  await other.goto(app.address);
  await signIn(page);
  await signIn(other, 'colleague');
  await press(page, '新建');
  await press(page, '项目');
  await press(page, '确定');
  await page.getByText('减速器系列').waitFor({ state: 'detached' });
  expect(app.data.projects.filter(({ projectName }) => projectName === '新建项目')).toEqual([]);
  await signOut(other);
  await other.reload();
  await onScreen(other, 'Login');
});

test('a browser that forbids storage gets a sentence', async ({ app }) => {
  const page = await app.open();
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('forbidden', 'SecurityError');
    };
    Object.defineProperty(window, 'localStorage', { get });
  });
  await page.reload();
  await page.getByText('请在浏览器设置中允许').waitFor();
});
