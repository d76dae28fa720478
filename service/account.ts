import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { isPasswordOf } from './passwords.ts';
import { fieldsIn } from './requestBody.ts';
import { fieldsOf, type LocalServer, ok, refuse } from './server.ts';
import { redeemCode } from './smsCodes.ts';
import { signIn, userPaths } from './users.ts';

export function accountPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  on('GET /prod/account/info', 'session', user => ok({ ...user, password: undefined }));

  server.on('POST /prod/account/login', 'none', async call => {
    const login = { username: 'text', password: 'text', encryptPassword: 'text' } as const;
    const { username, password = '', encryptPassword = password } = fieldsIn(await call.body.json(), login);
    const meant = data.users.filter(user => username && [user.username, user.phoneNumber].includes(username));
    for (const user of meant) if (await isPasswordOf(user, encryptPassword)) return signIn(data, call, user);
    return refuse(400, '用户名或密码错误');
  });

  server.on('POST /prod/account/verificationcodelogin', 'none', async call => {
    const { phoneNumber, verificationCode } = await fieldsOf(call);
    const user = data.users.find(known => known.phoneNumber === phoneNumber);
    if (!user || !redeemCode(data, 'login', phoneNumber, verificationCode)) return refuse(400, '验证码错误');
    return signIn(data, call, user);
  });

  // WeChat's authorisation code also stands for the WeChat account here.
  server.on('POST /prod/account/thirdpartylogin', 'none', async call => {
    const account = { code: 'text', userId: 'text', symbol: 'number' } as const;
    const { code, userId, symbol = 0 } = fieldsIn(await call.body.json(), account);
    const id = symbol === 1 ? code : userId;
    if (!id) return refuse(400, '授权失败，请重试');
    const user = data.users.find(({ thirdParties }) => thirdParties[symbol] === id);
    if (user) return signIn(data, call, user);
    const token = randomUUID();
    data.strangers.set(token, { symbol: String(symbol), id });
    return refuse(406, '该账号尚未绑定', token);
  });

  server.on('GET /prod/account/enableAccountClosed', 'none', () => ok(true));

  onForm('setAvatar', 'session', (user, { avatar = '' }) => void Object.assign(user, { avatar }));

  on('GET /prod/account/appWebViewLoginToken', 'session', user => {
    const token = randomUUID();
    data.webTokens.set(token, user.id);
    return ok(token);
  });

  // Others have no business with somebody's phone number.
  onForm('account/getuserinfo', 'session', ({ username, phoneNumber }, asked) =>
    asked.username === username ? ok({ phoneNumber }) : refuse(404, '用户不存在'),
  );
}
