import { beforeEach, expect, test } from 'vitest';
import { type Service, smsCode } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { identityManager } from '../common/identityManager.ts';
import { bindNumber, maskPhoneNumber, proveOldNumber, saveNickName } from './profile.ts';
import { requestSmsCode } from './smsCodes.ts';

const identity = () => identityManager.state;
let service: Service;

beforeEach(async () => {
  service = await signedInService();
  await identityManager.getUserInfo();
});

test('another phone number takes the place of a proved one', async () => {
  const old = identity().phoneNumber;
  await requestSmsCode(old, 'phonenumberunbind');
  await expect(proveOldNumber(old, '000000')).rejects.toThrow('验证码错误');
  const token = await proveOldNumber(old, smsCode);
  await requestSmsCode('19900000002', 'phonenumberbind');
  await expect(bindNumber('19900000002', smsCode)).rejects.toThrow();
  await expect(bindNumber('19900000002', '000000', token)).rejects.toThrow('验证码错误');
  expect(identity().phoneNumber).toBe(old);
  await bindNumber('19900000002', smsCode, token);
  expect([identity().phoneNumber, service.data.users[0]?.phoneNumber]).toEqual([
    '19900000002',
    '19900000002',
  ]);
});

test('a nickname shows only when the service has taken it; a refusal gives its reason', async () => {
  await saveNickName('王工');
  for (const [message, reason] of [
    ['昵称含有敏感词', '昵称含有敏感词'],
    ['', '保存失败'],
  ]) {
    service.server.faults = [{ path: '/setNickName', reply: { code: 500, message } }];
    await expect(saveNickName('李工')).rejects.toThrow(reason);
  }
  expect(identity().nickName).toBe('王工');
});

test('the middle of a number is covered, whatever its digits', () => {
  expect(maskPhoneNumber('13813813800')).toBe('138****3800');
});
