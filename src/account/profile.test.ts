import { beforeEach, expect, test } from 'vitest';
import { type Service, smsCode } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { getUserInfo, globalStore } from '../common/globalStore.ts';
import { bindNumber, maskPhoneNumber, proveOldNumber, saveNickName } from './profile.ts';
import { requestSmsCode } from './smsCodes.ts';

const identity = () => globalStore.getState().identityManager;
let service: Service;

beforeEach(async () => {
  service = await signedInService();
  await globalStore.dispatch(getUserInfo());
});

test('another phone number takes the place of a proved one', async () => {
  const old = identity().phoneNumber;
  await requestSmsCode(old, 'phonenumberunbind');
  expect(await proveOldNumber(old, '000000')).toBeUndefined();
  const token = await proveOldNumber(old, smsCode);
  await requestSmsCode('19900000002', 'phonenumberbind');
  expect(await bindNumber('19900000002', '000000', token)).toBe(false);
  expect(identity().phoneNumber).toBe(old);
  expect(await bindNumber('19900000002', smsCode, token)).toBe(true);
  expect([identity().phoneNumber, service.data.users[0]?.phoneNumber]).toEqual([
    '19900000002',
    '19900000002',
  ]);
});

test('a nickname shows only when the service has taken it', async () => {
  expect(await saveNickName('王工')).toBe(true);
  service.server.faults.push({ path: '/setNickName', reply: { code: 500 } });
  expect(await saveNickName('李工')).toBe(false);
  expect(identity().nickName).toBe('王工');
});

test('the middle of a number is covered, whatever its digits', () => {
  expect(maskPhoneNumber('13813813800')).toBe('138****3800');
});
