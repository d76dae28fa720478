import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount, smsCode } from '../service/main.ts';
import { type App, beforeAnswer, button, onScreen, seen, signedIn, test, top } from './app.ts';
import { loadOnDevice, weChat } from './device.ts';
import { doubleTap } from './fingers.ts';

const press = (page: Page, name: string) => button(top(page), name).click();
const fill = (page: Page, name: string, text: string) => top(page).getByPlaceholder(name).fill(text);
const requests = ({ server }: App, path: string) => server.log.filter(line => line.endsWith(path)).length;

async function openMe(app: App): Promise<Page> {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  await page.getByText('我的', { exact: true }).last().click();
  return page;
}

test('a new user registers, once and even when the check of the name was lost; an edited password is not sent', async ({
  app,
}) => {
  const page = await app.open();
  await onScreen(page, 'Login');
  await page.getByText('还没注册？').click();
  await onScreen(page, 'Register');
  app.server.faults = [{ path: '/checkname', cut: true }];
  await fill(page, '用户名', '王工程师01 ');
  await fill(page, '确认密码', 'abc123');
  await top(page).getByPlaceholder('密码', { exact: true }).fill('abc123');
  await fill(page, '手机号', '199 0000 0002');
  await top(page).getByRole('button', { name: '发送短信' }).dblclick();
  await page.getByText('s后重新获取').waitFor();
  expect(requests(app, 'sendsms')).toBe(1);
  await fill(page, '验证码', smsCode);
  await fill(page, '公司或组织', 'Volmera');
  await page.getByText('已阅读并同意我们的').last().click();
  // The focus stays in the field, as on phones, so the changed password is only checked by the press.
  await top(page).getByPlaceholder('密码', { exact: true }).fill('abc12345');
  await top(page)
    .getByRole('button', { name: '注册' })
    .evaluate((button: HTMLElement) => button.click());
  await page.waitForTimeout(200);
  expect(requests(app, 'register')).toBe(0);
  await top(page).getByPlaceholder('密码', { exact: true }).fill('abc123');
  await top(page).getByPlaceholder('密码', { exact: true }).blur();
  app.server.faults = [{ path: '/account/register', delay: 700 }];
  await doubleTap(page, button(top(page), '注册'));
  await onScreen(page, 'Login');
  expect(requests(app, 'register')).toBe(1);
  expect(app.data.users.at(-1)).toMatchObject({ username: '王工程师01', phoneNumber: '19900000002' });
});

test('who registers can fill in the questionnaire', async ({ app }) => {
  const page = await app.open();
  await page.getByText('还没注册？').click();
  await onScreen(page, 'Register');
  await press(page, '填写用户问卷（选填）');
  await press(page, '教育培训');
  await fill(page, '请输入中文名称', '清华大学');
  await fill(page, '请输入中文专业名称', '机械');
  await press(page, 'CATIA');
  await press(page, '同事');
  await top(page).getByRole('button', { name: '其它', exact: true }).last().click();
  await fill(page, '用户名', '王工程师01');
  await top(page).getByPlaceholder('密码', { exact: true }).fill('abc123');
  await fill(page, '确认密码', 'abc123');
  await fill(page, '手机号', '19900000002');
  await press(page, '发送短信');
  await page.getByText('s后重新获取').waitFor();
  await fill(page, '验证码', smsCode);
  await fill(page, '公司或组织', 'Volmera');
  await page.getByText('已阅读并同意我们的').last().click();
  await press(page, '注册');
  await page.getByText('请按要求填写完整！').waitFor();
  await fill(page, '请填写具体名称', '教学');
  await press(page, '注册');
  await onScreen(page, 'Login');
  expect(app.data.answers).toMatchObject([
    [['清华大学'], ['机械'], ['CATIA'], ['同事'], ['教学']].map(answer => ({ answer })),
  ]);
});

test('a forgotten password is replaced with a code', async ({ app }) => {
  const [demo] = app.data.users;
  const old = demo?.password;
  const page = await app.open();
  await page.getByText('忘记密码').click();
  await onScreen(page, 'ForgetPassword');
  await fill(page, '请输入您注册时使用的手机号', '13800000001');
  await press(page, '发送短信');
  await page.getByText('60s后重新获取').waitFor();
  await fill(page, '验证码', smsCode);
  await press(page, '下一步');
  await fill(page, '新密码', 'new-123');
  await fill(page, '确认密码', 'new-123');
  await press(page, '修改密码');
  await onScreen(page, 'Login');
  expect(demo?.password).not.toBe(old);
});

test('the nickname and a proved phone number are changed and show at once', async ({ app }) => {
  const page = await openMe(app);
  await page.getByRole('button', { name: '昵称' }).click();
  await fill(page, '请输入您的昵称', '王工');
  await press(page, '保存');
  await page.getByRole('button', { name: '昵称 王工' }).waitFor();
  await page.getByRole('tab', { name: '项目', exact: true }).click();
  await button(page, '详情').first().click();
  await page.getByRole('dialog').getByText('王工').waitFor();
  await button(page, '关闭').last().click();
  await page.getByRole('tab', { name: '我的', exact: true }).click();
  await page.getByRole('button', { name: '手机' }).click();
  await press(page, '发送验证码');
  await top(page).getByText('58s').waitFor();
  await press(page, '57s');
  await page.getByText('请耐心等待60秒后再试').waitFor();
  await fill(page, '请输入获取到的验证码', smsCode);
  await press(page, '验证');
  await onScreen(page, 'SetPhone');
  await fill(page, '请输入您的手机号', '19900000002');
  await press(page, '发送验证码');
  await fill(page, '获取到的验证码', smsCode);
  await press(page, '绑定');
  await onScreen(page, 'SetUp');
  await top(page).getByText('199****0002').waitFor();
  expect(await top(page).locator('header').allTextContents()).toEqual(['设置']);
});

test('a phone number that could not be loaded does not read as missing, and a press loads it', async ({
  app,
}) => {
  app.server.faults = [{ path: '/getuserinfo', reply: { code: 500, message: '' }, times: 1 }];
  const page = await openMe(app);
  await page.getByText('林工').waitFor();
  expect(await page.getByText('未绑定').count()).toBe(0);
  await page.getByRole('button', { name: '手机' }).click();
  await page.getByText('138****0001').waitFor();
  await onScreen(page, 'Home');
});

const weChatOfLin = { ...weChat, 'CapacitorWechat.auth': { code: 'wx-of-lin' } };

test('a WeChat account that is new here is bound to the owner of a phone number', async ({ app }) => {
  const page = await app.open();
  await loadOnDevice(page, 'android', weChatOfLin);
  await onScreen(page, 'Login');
  await page.getByText('已阅读并同意我们的').click();
  await press(page, '微信');
  await page.getByRole('button', { name: '绑定已有账号' }).click();
  await onScreen(page, 'BindAccountLogin');
  await fill(page, '手机号', '13800000001');
  await press(page, '发送短信');
  await page.getByText('60s后重新获取').waitFor();
  await fill(page, '验证码', smsCode);
  await press(page, '绑定');
  await onScreen(page, 'Home');
  expect(app.data.users[0]?.thirdParties).toEqual({ 1: 'wx-of-lin' });
});

test('the switch of WeChat follows the service; releasing asks first', async ({ app }) => {
  const page = await signedIn(app);
  await loadOnDevice(page, 'android', weChatOfLin);
  await page.getByText('我的', { exact: true }).last().click();
  // If the bindings can't be loaded, there must be no switch, because it could replace one of them.
  app.server.faults = [{ path: 'getthirdpartyinfoforuser', reply: { code: 500, message: '' }, times: 1 }];
  await page.getByRole('button', { name: '账号绑定' }).click();
  await press(page, '重新加载');
  const weChatSwitch = top(page).getByRole('switch');
  await weChatSwitch.click();
  await top(page).getByRole('switch', { checked: true }).waitFor();
  await weChatSwitch.click();
  await button(page, '确定').click();
  await page.getByText('成功解除绑定！').waitFor();
  await top(page).getByRole('switch', { checked: false }).waitFor();
  expect(app.data.users[0]?.thirdParties).toEqual({});
});

test('a closed account is signed out, and the next start asks to sign in', async ({ app }) => {
  const page = await openMe(app);
  await page.getByRole('button', { name: '注销账号' }).click();
  app.server.faults = [{ path: '/account/getuserinfo', reply: { code: 500, message: '' } }];
  await press(page, '我了解风险，继续');
  await button(top(page), '重新发送').waitFor();
  app.server.faults = [];
  await press(page, '重新发送');
  await page.getByText('已发送验证码至 138 **** 0001').waitFor();
  await press(page, '注销');
  expect(await page.getByRole('dialog').count()).toBe(0);
  await fill(page, '请输入验证码', smsCode);
  await press(page, '注销');
  // The question stays open as long as no answer has come.
  await page.route('**/closeAccount', request => request.abort(), { times: 1 });
  const lost = page.waitForEvent('requestfailed');
  await button(page, '确定').click();
  await lost;
  await beforeAnswer(page, '/closeAccount', async () => {
    await page.getByText('正在注销...').waitFor();
    expect(await button(page, '取消').isDisabled()).toBe(true);
  });
  await button(page, '确定').click();
  await onScreen(page, 'Login');
  expect(app.data.users.map(({ username }) => username)).not.toContain(demoAccount.username);
  expect(await page.context().cookies()).toEqual([]);
  await page.reload();
  await onScreen(page, 'Login');
});

/** Opens the web client's sign-in page as on a computer and takes a picture of it. */
async function openWebClient(app: App) {
  const page = await app.open({ width: 500, height: 500 }, '/account/login');
  await page.locator('svg').waitFor();
  return { page, picture: await page.screenshot() };
}

seen('the camera reads the code of the web client once, and the phone signs it in', async ({ app }) => {
  const web = await openWebClient(app);
  const page = await openMe(app);
  // The app's camera sees this picture.
  await page.evaluate(
    async source => {
      const image = new Image();
      image.src = source;
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
      setInterval(() => canvas.getContext('2d')?.drawImage(image, 400, 100, 500, 500), 50);
      navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(20);
    },
    `data:image/png;base64,${web.picture.toString('base64')}`,
  );
  await page.route('**/setQRCodeScanned', async route => {
    // The camera goes on seeing the code while it is reported, and the user sees that something happens.
    await page.getByText('正在识别...').waitFor();
    await page.waitForTimeout(700);
    await route.continue();
  });
  await page.getByRole('button', { name: '扫一扫' }).click();
  await onScreen(page, 'WebLoginTip');
  expect(requests(app, 'setQRCodeScanned')).toBe(1);
  await web.page.getByText('请在手机上确认登录').waitFor();
  await press(page, '登录');
  await onScreen(page, 'Home');
  await web.page.getByText('登录成功').waitFor();
});

seen('a picture is read too; one without our code is refused', async ({ app }) => {
  const web = await openWebClient(app);
  const page = await openMe(app);
  await page.getByRole('button', { name: '扫一扫' }).click();
  const pick = async (buffer: Buffer) => {
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: '从相册选取' }).click();
    await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer });
  };
  await pick(await page.screenshot());
  await page.getByText('请重新获取二维码').waitFor();
  await pick(web.picture);
  await onScreen(page, 'WebLoginTip');
});
