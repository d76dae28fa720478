import { beforeEach, expect, test } from 'vitest';
import type { Service } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { bind, loadBindings, sendBindingCode, unbind } from './binding.ts';

const phoneNumber = '13800000001';
let service: Service;

const refusalOf = (request: Promise<void>) =>
  request.then(
    () => undefined,
    error => error.message,
  );

beforeEach(async () => {
  service = await signedInService();
});

test('WeChat and Apple accounts are bound and released, each for one user', async () => {
  expect(await loadBindings()).toEqual({ wx: false, apple: false });
  await bind('wx', 'code-1');
  await bind('apple', 'apple-1');
  expect(await loadBindings()).toEqual({ wx: true, apple: true });
  await unbind('apple');
  expect(await loadBindings()).toEqual({ wx: true, apple: false });
  const [user] = service.data.users;
  if (user) service.data.users.push({ ...user, username: 'other', thirdParties: { 2: 'apple-1' } });
  expect(await refusalOf(bind('apple', 'apple-1'))).toBe('您的Apple账户已被绑定，请勿重复绑定！');
});

test.each([
  ['12800000000', '请输入正确的手机号', 0],
  ['19900000009', '该手机号尚未注册', 1],
  [phoneNumber, undefined, 2],
])('a code for binding %s is refused with "%s"', async (number, refusal, requests) => {
  service.server.log.length = 0;
  expect(await refusalOf(sendBindingCode(number))).toBe(refusal);
  expect(service.server.log).toHaveLength(requests);
});
