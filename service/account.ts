import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { fieldsOf, redeemCode } from './smsCodes.ts';
import { encipher, signIn, userOf } from './users.ts';

export const demoAccount = { username: 'demo', password: 'demo123' };

export function accountPaths(server: LocalServer, data: Data): void {
  data.users.push({
    id: '1',
    username: demoAccount.username,
    password: encipher(demoAccount.password),
    nickname: '林工',
    avatar: '',
    phoneNumber: '13800000001',
    thirdParties: {},
  });

  server.on('GET /prod/account/info', call => {
    const user = userOf(data, call);
    return user ? ok({ ...user, password: undefined }) : refuse(401, '请先登录');
  });

  server.on('POST /prod/account/login', async call => {
    const { username, password, encryptPassword = password } = await call.request.json();
    const user = data.users.find(
      known => [known.username, known.phoneNumber].includes(username) && known.password === encryptPassword,
    );
    return user ? signIn(data, call, user) : refuse(400, '用户名或密码错误');
  });

  server.on('POST /prod/account/verificationcodelogin', async call => {
    const { phoneNumber, verificationCode } = await fieldsOf(call);
    const user = data.users.find(known => known.phoneNumber === phoneNumber);
    if (!user || !redeemCode(data, 'login', phoneNumber, verificationCode)) return refuse(400, '验证码错误');
    return signIn(data, call, user);
  });

  // WeChat's authorisation code stands here for the WeChat account that gave it.
  server.on('POST /prod/account/thirdpartylogin', async call => {
    const { code, userId, symbol } = await call.request.json();
    const id = symbol === 1 ? code : userId;
    const user = data.users.find(({ thirdParties }) => id && thirdParties[symbol] === id);
    if (user) return signIn(data, call, user);
    const token = randomUUID();
    data.strangers.set(token, { symbol: String(symbol), id });
    return refuse(406, '该账号尚未绑定', token);
  });

  server.on('GET /prod/account/enableAccountClosed', () => ok(true));

  server.on('POST /prod/setAvatar', async call => {
    const user = userOf(data, call);
    if (!user) return refuse(401, '请先登录');
    user.avatar = (await fieldsOf(call)).avatar ?? '';
    return ok();
  });

  server.on('GET /prod/account/appWebViewLoginToken', call => {
    const user = userOf(data, call);
    if (!user) return refuse(401, '请先登录');
    const token = randomUUID();
    data.webTokens.set(token, user.username);
    return ok(token);
  });

  server.on('POST /prod/account/getuserinfo', async ({ request }) => {
    const username = (await request.formData()).get('username');
    const user = data.users.find(known => known.username === username);
    return user ? ok({ phoneNumber: user.phoneNumber }) : refuse(404, '用户不存在');
  });
}
