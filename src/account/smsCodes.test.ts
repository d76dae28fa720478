/*
 * Runs the countdown of `Resend` on a fake clock, and checks when requests with a one-time code
 * give up on a silent service. Timers fire only when a test advances them, so the seconds told and
 * the moments of failure are exact.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { smsCode } from '../../service/smsCodes.ts';
import { startService } from '../../service/testing.ts';
import { until } from '../../service/until.ts';
import { Refusal } from '../common/httpClient.ts';
import { checkCode, emptyReset } from './passwordReset.ts';
import { proveOldNumber } from './profile.ts';
import { signInWithCode } from './signIn.ts';
import { Resend } from './smsCodes.ts';

const phoneNumber = '13800000001';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the seconds follow the clock, and start anew with the next code', async () => {
  const tell = vi.fn();
  const resend = new Resend(60, tell);
  await resend.after(Promise.resolve());
  expect(tell).toHaveBeenLastCalledWith(60);
  vi.advanceTimersByTime(59_000);
  expect(tell).toHaveBeenLastCalledWith(1);
  // That makes 64 seconds. The count ended at 60, so the last word is still 0.
  vi.advanceTimersByTime(5_000);
  expect(tell).toHaveBeenLastCalledWith(0);
  await resend.after(Promise.resolve());
  vi.advanceTimersByTime(1_000);
  expect(tell).toHaveBeenLastCalledWith(59);
});

test('a refused code and one that is sent after the screen has gone start nothing', async () => {
  const tell = vi.fn();
  const resend = new Resend(60, tell);
  await expect(resend.after(Promise.reject(new Error('cut')))).rejects.toThrow('cut');
  // This request took its turn before `stop` took a newer one, so its success starts nothing. The
  // only call is the 0 from `stop`.
  const late = resend.after(Promise.resolve());
  resend.stop();
  await late;
  vi.advanceTimersByTime(3_000);
  expect(tell.mock.calls).toEqual([[0]]);
});

test('a code that holds once may take the service minutes, but not to sign in; a lost answer asks for another one', async () => {
  const { server } = await startService();
  server.faults.push({ path: '/account/', delay: 10_000_000 });
  const failed = vi.fn();
  const reset = { ...emptyReset, phoneNumber, phoneNumberValid: true, code: smsCode };
  // From here on only these two are faked: `setImmediate` below has to run for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const sent of [
    signInWithCode(phoneNumber, smsCode),
    checkCode(reset),
    proveOldNumber(phoneNumber, smsCode),
  ])
    sent.catch(failed);
  await until(() => expect(server.log).toHaveLength(3));
  const told = new Refusal('没有收到答复，请重新验证');
  vi.advanceTimersByTime(30_000);
  await until(() => expect(failed.mock.calls).toEqual([[told]]));
  // 290 seconds in all: the sign-in gave up after 30, the other two hold out until 300.
  vi.advanceTimersByTime(260_000);
  await new Promise(setImmediate);
  expect(failed).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(10_000);
  await until(() => expect(failed.mock.calls).toEqual([[told], [told], [told]]));
});
