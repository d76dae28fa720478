import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Resend } from './smsCodes.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the seconds follow the clock, and start anew with the next code', async () => {
  const tell = vi.fn();
  const resend = new Resend(60, tell);
  await resend.after(Promise.resolve());
  expect(tell).toHaveBeenLastCalledWith(60);
  vi.advanceTimersByTime(59_000);
  expect(tell).toHaveBeenLastCalledWith(1);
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
  const late = resend.after(Promise.resolve());
  resend.stop();
  await late;
  vi.advanceTimersByTime(3_000);
  expect(tell.mock.calls).toEqual([[0]]);
});
