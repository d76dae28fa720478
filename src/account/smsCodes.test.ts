import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Resend } from './smsCodes.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('two presses send one code; the next one may be asked for when the seconds are over', async () => {
  let left = 0;
  const resend = new Resend(60, seconds => {
    left = seconds;
  });
  const request = vi.fn(async () => true);
  await Promise.all([resend.send(request), resend.send(request)]);
  expect(request).toHaveBeenCalledTimes(1);
  expect(left).toBe(60);
  vi.advanceTimersByTime(59_000);
  expect(left).toBe(1);
  vi.advanceTimersByTime(5_000);
  expect(left).toBe(0);
  await resend.send(request);
  vi.advanceTimersByTime(1_000);
  expect(left).toBe(59);
});

test('a refused or failed request leaves the button free; an answer after the screen is gone counts nothing', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const tell = vi.fn();
  const resend = new Resend(60, tell);
  await resend.send(async () => false);
  await resend.send(() => Promise.reject(new Error('cut')));
  expect(logged).toHaveBeenCalledOnce();
  const late = resend.send(async () => true);
  resend.stop();
  await late;
  vi.advanceTimersByTime(3_000);
  expect(tell.mock.calls).toEqual([[0]]);
});
