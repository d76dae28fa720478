import { expect, test } from 'vitest';
import { demoAccount } from '../../service/main.ts';
import { startService } from '../../service/testing.ts';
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
  userSession.end();
  identityManager.logout();
  await loading;
  expect(identityManager.state.userName).toBe('');
});
