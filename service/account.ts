import { createCipheriv, randomUUID } from 'node:crypto';
import type { Data, User } from './data.ts';
import { type Call, type LocalServer, ok, refuse } from './server.ts';
import { settings } from './settings.ts';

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
    const user = data.users.find(known => known.username === username && known.password === encryptPassword);
    return user ? signIn(data, call, user) : refuse(400, '用户名或密码错误');
  });

  server.on('POST /prod/account/getuserinfo', async ({ request }) => {
    const username = (await request.formData()).get('username');
    const user = data.users.find(known => known.username === username);
    return user ? ok({ phoneNumber: user.phoneNumber }) : refuse(404, '用户不存在');
  });
}

export function userOf(data: Data, { session }: Call): User | undefined {
  return data.users.find(({ username }) => username === data.sessions.get(session));
}

export function signIn(data: Data, call: Call, user: User) {
  const session = randomUUID();
  data.sessions.set(session, user.username);
  call.signIn(session);
  return ok();
}

export function encipher(password: string): string {
  const key = Buffer.from(settings.VITE_PASSWORD_KEY ?? '', 'latin1');
  const vector = Buffer.from(settings.VITE_AES_IV ?? '', 'latin1');
  const cipher = createCipheriv('aes-128-cbc', key, vector);
  return cipher.update(password, 'latin1', 'base64') + cipher.final('base64');
}
