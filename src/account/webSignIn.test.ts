/*
 * Reads tokens out of scanned texts, confirms a web sign-in at the service, and shows a
 * `CodeTaker` the same codes repeatedly. The taker measures its rest of 1500 ms with `Date.now()`,
 * so faking the date is enough, and a step of 2000 ms gets past it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Service } from '../../service/main.ts';
import { signedInService } from '../../service/testing.ts';
import { CodeTaker, confirmSignIn, reportScan, tokenOf } from './webSignIn.ts';

// A pair is split at each '=' and only two parts count, so 'a=b' gives 'a'. Of two `str` the later
// wins. In a whole address the first key is all that precedes the first '=', not `id`.
test.each([
  ['id=volmera&str=abc', 'abc'],
  ['page=1&id=volmera&str=abc&x', 'abc'],
  ['id=volmera&str=a=b', 'a'],
  ['id=volmera&str=old&str=new', 'new'],
  ['id=volmera&str=', undefined],
  ['id=volmera&str', undefined],
  ['id=Volmera&str=abc', undefined],
  ['https://example.com/?id=volmera&str=abc', undefined],
  ['', undefined],
])('the code "%s" holds the token %s', (text, token) => {
  expect(tokenOf(text)).toBe(token);
});

let service: Service;

beforeEach(async () => {
  service = await signedInService();
});

test('a scanned page is confirmed, whatever its token is made of; an old one has expired', async () => {
  // Several of these characters mean something in a query, so the token arrives whole only when it
  // is encoded.
  const token = 'a+b&c/%?d';
  service.data.webSignIns.set(token, {});
  await expect(confirmSignIn(token)).rejects.toThrow('已超时，请重新扫描');
  await reportScan(token);
  await confirmSignIn(token);
  expect(service.data.webSignIns.get(token)).toEqual({ scannedBy: '1', confirmed: true });
  await expect(reportScan('unknown')).rejects.toThrow('已超时，请重新扫描');
});

test('a code that stays in sight is sent again after a lost answer', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const take = vi.fn().mockRejectedValueOnce(new Error('no line'));
  const taker = new CodeTaker(take);
  const see = () => taker.see(['id=volmera&str=good']);
  await expect(see()).rejects.toThrow('no line');
  await see();
  expect(take).toHaveBeenCalledOnce();
  vi.setSystemTime(Date.now() + 2000);
  await see();
  expect(take).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

test('a code that stays in sight is taken once; a refused one may come again later', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const take = vi.fn(async (_token: string) => {});
  const taker = new CodeTaker(take);
  const refused = vi.fn();
  const see = (...codes: string[]) => taker.see(codes).catch(refused);
  await see('a foreign code');
  // A single blurred picture doesn't make it a new code.
  await see();
  await see('a foreign code');
  expect(refused).toHaveBeenCalledOnce();
  vi.setSystemTime(Date.now() + 2000);
  // The code has now been gone for longer than the rest, so this empty view clears it and it
  // counts as new.
  await see();
  await see('a foreign code');
  expect(refused).toHaveBeenCalledTimes(2);
  // Ours is chosen although it stands second. After this success the taker ignores further codes.
  await see('a foreign code', 'id=volmera&str=good');
  await see('id=volmera&str=other');
  expect(take.mock.calls).toEqual([['good']]);
  vi.useRealTimers();
});
