import { beforeEach, expect, test, vi } from 'vitest';
import { demoAccount, type Service, smsCode } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { identityManager } from '../common/identityManager.ts';
import type { Device } from '../platform/device.ts';
import { type AuthWays, chooseProof, closeAccount, sendClosingCode } from './closure.ts';

test.each<[AuthWays, Device, ReturnType<typeof chooseProof>]>([
  [{ phoneNumber: '138', password: '*' }, 'ios', { type: 1 }],
  [{ phoneNumber: '', password: '*', thirdInfos: { 微信: 'w' } }, 'ios', { type: 2 }],
  [{ thirdInfos: { 微信: 'w', 苹果: 'a' } }, 'ios', { type: 3, third: [true, true] }],
  [{ thirdInfos: { 微信: 'w', 苹果: 'a' } }, 'android', { type: 3, third: [true, false] }],
  [{ thirdInfos: { 苹果: 'a' } }, 'android', { type: 4 }],
  [{}, 'ios', { type: 4 }],
])('%o on %s asks for the proof %o', (ways, device, proof) => {
  expect(chooseProof(ways, device)).toEqual(proof);
});

let service: Service;

beforeEach(async () => {
  service = await signedInService();
  await identityManager.getUserInfo();
});

test('the SMS code closes the account', async () => {
  expect(await sendClosingCode()).toEqual({ isSend: true, message: '已发送验证码至 138 **** 0001' });
  await expect(closeAccount(1, { credential: '000000' })).rejects.toThrow('验证失败');
  await closeAccount(1, { credential: smsCode });
  expect(service.data.users.map(({ username }) => username)).not.toContain(demoAccount.username);
});

test('an account that is closed though the answer is lost counts as closed, any other as open', async () => {
  const { server, data } = service;
  vi.stubGlobal('localStorage', { getItem: () => null });
  const proof = { credential: smsCode };
  server.faults.push({ path: '/account/closeAccount', cut: true });
  await expect(closeAccount(1, proof)).rejects.toThrow('still there');
  // A service in trouble says nothing about the session either.
  server.faults.push({ path: '/account/info', reply: { code: 500 } });
  await expect(closeAccount(1, proof)).rejects.toThrow('没有收到答复');
  server.faults.pop();
  data.sessions.clear();
  await closeAccount(1, proof);
});

test.each([
  ['/account/sendsms', { cut: true }, '138 **** 0001'],
  ['/account/getuserinfo', { cut: true }, '*** **** ****'],
  ['/account/getuserinfo', { reply: { code: 200, data: {} } }, '*** **** ****'],
])('a code that is not sent since %s answers %o is told so', async (path, fault, masked) => {
  service.server.faults.push({ path, ...fault });
  expect(await sendClosingCode()).toEqual({ isSend: false, message: `发送验证码至 ${masked}失败` });
});

test('the password and an account of Apple close the account too', async () => {
  const [user] = service.data.users;
  await expect(closeAccount(2, { credential: 'wrong' })).rejects.toThrow();
  if (user) user.thirdParties[2] = 'apple-1';
  await expect(closeAccount(3, { credential: 'apple-1', third: 'wx' })).rejects.toThrow();
  await closeAccount(3, { credential: 'apple-1', third: 'apple' });
  expect(service.data.users).not.toContain(user);
});
