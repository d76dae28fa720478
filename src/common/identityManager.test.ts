import { expect, test, vi } from 'vitest';
import { demoAccount } from '../../service/main.ts';
import { signedInService, startService } from '../../service/testing.ts';
import { until } from '../../service/until.ts';
import { AesCipher } from './aesCipher.ts';
import { httpClient } from './httpClient.ts';
import { identityManager } from './identityManager.ts';
import { userSession } from './userSession.ts';

const signIn = async () => {
  const password = await AesCipher.encrypt(demoAccount.password);
  return httpClient.post('/account/login', { username: demoAccount.username, password });
};

test('the session cookie of a sign-in opens the account, whose identity comes into the store', async () => {
  await startService();
  expect(await httpClient.get('/account/info')).toMatchObject({ code: 401 });
  expect(await signIn()).toMatchObject({ code: 200 });
  await identityManager.getUserInfo();
  expect(identityManager.state).toMatchObject({
    userName: 'demo',
    phoneNumber: '13800000001',
  });
});

test('an answer that was under way at sign-out changes nothing', async () => {
  const { server } = await startService();
  await signIn();
  server.faults.push({ path: '/account/info', delay: 50 });
  const loading = identityManager.getUserInfo();
  await until(() => expect(server.log.at(-1)).toContain('/account/info'));
  userSession.end();
  identityManager.logout();
  await expect(loading).rejects.toThrow();
  expect(identityManager.state.userName).toBe('');
});

test('an answer that is older than what the user has changed brings all the rest', async () => {
  const { server } = await startService();
  await signIn();
  server.faults.push({ path: '/account/info', delay: 50 });
  const loading = identityManager.getUserInfo();
  identityManager.setNickName('新昵称');
  identityManager.setPhoneNumber('13900000001');
  await loading;
  const kept = { nickName: '新昵称', phoneNumber: '13900000001' };
  expect(identityManager.state).toMatchObject({ userId: '1', userName: 'demo', ...kept });
});

test('a service in trouble is asked until it tells who is signed in', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const gateway = Response.json({ error: 'Bad Gateway' }, { status: 502 });
  server.faults.push({ path: '/account/info', reply: gateway, times: 1 });
  identityManager.learn();
  await until(() => expect(identityManager.state).toMatchObject({ userId: '1', isPhoneKnown: true }));
});
