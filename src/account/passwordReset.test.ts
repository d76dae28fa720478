import { expect, test } from 'vitest';
import { smsCode } from '../../service/main.ts';
import { startService } from '../../service/testing.ts';
import {
  changePassword,
  checkCode,
  checkConfirmPassword,
  checkPassword,
  checkPhoneNumber,
  emptyReset,
  findObstacle,
} from './passwordReset.ts';
import { recordOf, signInWithPassword } from './signIn.ts';
import { requestSmsCode } from './smsCodes.ts';

const phoneNumber = '13800000001';
const proved = { ...emptyReset, phoneNumber, phoneNumberValid: true };

test('a code proves the phone number and allows one new password', async () => {
  await startService();
  expect(await requestSmsCode(phoneNumber, 'changepassword')).toMatchObject({ code: 200 });
  await expect(checkCode({ ...proved, code: '000000' })).rejects.toThrow('验证码错误');
  const { change } = await checkCode({ ...proved, code: smsCode });
  const form = { ...proved, ...change, passWord: 'new-123', againPassWord: 'new-123' };
  expect(await changePassword(form)).toMatchObject({ code: 200 });
  expect(await signInWithPassword(await recordOf('demo', 'new-123'))).toMatchObject({ code: 200 });
  expect(await changePassword(form)).toMatchObject({ code: 400 });
});

test.each([
  [{ phoneNumber: '' }, '手机号码不能为空'],
  [{ code: '' }, '请填写验证码'],
  [{ phoneNumberValid: false }, '请检查手机号输入是否正确'],
])('a first step with %o asks nothing of the service and says "%s"', async (change, message) => {
  const { server } = await startService();
  expect(await checkCode({ ...proved, code: smsCode, ...change })).toEqual({ message });
  expect(server.log).toEqual([]);
  expect([checkPhoneNumber('').message, checkPhoneNumber('12800000000').message]).toEqual([
    '手机号不能为空！',
    '请输入正确的手机号',
  ]);
});

test.each([
  [checkPassword, '', '', ''],
  [checkPassword, 'abc', '', '密码设置不符合要求'],
  [checkPassword, 'abc123', 'abc123', '密码设置符合要求'],
  [checkPassword, 'abc123', 'abc124', '密码设置符合要求但两次输入不一致'],
  [checkConfirmPassword, 'abc123', 'abc124', '密码不一致，请重新输入'],
  [checkConfirmPassword, 'abc123', '', ''],
  [checkConfirmPassword, '', 'abc123', undefined],
])('%o of "%s" and "%s" says "%s"', (check, passWord, againPassWord, message) => {
  expect(check({ ...emptyReset, passWord, againPassWord }).message).toBe(message);
});

test.each([
  ['abc12345', 'abc123', '密码不一致，请重新输入'],
  ['abc', 'abc', '密码设置不符合要求'],
  ['', '', ''],
  ['abc12345', '', '请确认密码'],
  ['', 'abc12345', '密码不能为空'],
  // Whatever was typed and checked before.
  ['abc12345', 'abc12345', undefined],
])('what keeps "%s" and "%s" from being sent is "%s"', (passWord, againPassWord, message) => {
  expect(findObstacle({ ...proved, passWord, againPassWord })?.message).toBe(message);
});
