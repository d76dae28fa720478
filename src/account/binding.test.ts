import { beforeEach, expect, test, vi } from 'vitest';
import type { Service } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { bind, loadBindings, sendBindingCode, unbind } from './binding.ts';

const phoneNumber = '13800000001';
let service: Service;

beforeEach(async () => {
  service = await signedInService();
});

test('WeChat and Apple accounts are bound and released, each for one user', async () => {
  expect(await loadBindings()).toEqual({ wx: false, apple: false });
  expect(await bind('wx', 'code-1')).toBeUndefined();
  expect(await bind('apple', 'apple-1')).toBeUndefined();
  expect(await loadBindings()).toEqual({ wx: true, apple: true });
  expect(await unbind('apple')).toBeUndefined();
  expect(await loadBindings()).toEqual({ wx: true, apple: false });
  const [user] = service.data.users;
  if (user) service.data.users.push({ ...user, username: 'other', thirdParties: { 2: 'apple-1' } });
  expect(await bind('apple', 'apple-1')).toBe('您的Apple账户已被绑定，请勿重复绑定！');
});

test.each([
  ['12800000000', '请输入正确的手机号', 0],
  ['19900000009', '该手机号尚未注册', 1],
  [phoneNumber, '发送成功', 2],
])('a code for binding %s: "%s"', async (number, message, requests) => {
  service.server.log.length = 0;
  const say = vi.fn();
  expect(await sendBindingCode(number, say)).toBe(message === '发送成功');
  expect(say.mock.calls).toEqual([[message]]);
  expect(service.server.log).toHaveLength(requests);
});
