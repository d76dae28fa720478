import { createCipheriv } from 'node:crypto';
import { deflateSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { demoAccount } from '../../service/main.ts';
import { startService } from '../../service/testing.ts';
import { AesCipher } from './aesCipher.ts';
import { getUserInfo, globalStore, logout } from './globalStore.ts';
import { httpClient } from './httpClient.ts';
import { session } from './session.ts';

const signIn = async () => {
  const password = await AesCipher.encrypt(demoAccount.password);
  return httpClient.post('/account/login', { username: demoAccount.username, password });
};

test('the session cookie of a sign-in opens the account, whose identity comes into the store', async () => {
  await startService();
  expect(await httpClient.get('/account/info')).toMatchObject({ code: 401 });
  expect(await signIn()).toMatchObject({ code: 200 });
  await globalStore.dispatch(getUserInfo());
  expect(globalStore.getState().identityManager).toMatchObject({
    userName: 'demo',
    phoneNumber: '13800000001',
  });
});

test('an answer that was under way at sign-out changes nothing', async () => {
  const { server } = await startService();
  await signIn();
  server.faults.push({ path: '/account/info', delay: 50 });
  const loading = globalStore.dispatch(getUserInfo());
  session.end();
  globalStore.dispatch(logout());
  await loading;
  expect(globalStore.getState().identityManager.userName).toBe('');
});

test('an envelope counts whatever its HTTP status; a cut connection fails', async () => {
  const { server } = await startService();
  server.faults.push({ path: '/info', reply: Response.json({ code: 500 }, { status: 500 }), times: 1 });
  expect(await httpClient.get('/account/info')).toEqual({ code: 500 });
  server.faults.push({ path: '/info', cut: true });
  await expect(httpClient.get('/account/info')).rejects.toThrow();
});

test('messages are handed over in the order in which they came', async () => {
  const seal = (text: string) => {
    const content = deflateSync(text);
    const padding = 16 - (content.length % 16);
    const cipher = createCipheriv('aes-128-cbc', 'volmera-modelkey', 'volmera-vector-0').setAutoPadding(
      false,
    );
    // Only the last byte has to tell how long the padding is.
    return new Uint8Array(
      cipher.update(Buffer.concat([content, Buffer.alloc(padding - 1), Buffer.of(padding)])),
    );
  };
  const [large, small] = [seal('a'.repeat(5_000_000)), seal('b')];
  const order = vi.fn();
  await Promise.all(
    [large, small].map(body => AesCipher.decrypt(body).then(content => order(content.length))),
  );
  expect(order.mock.calls).toEqual([[5_000_000], [1]]);
  for (const length of [0, 17]) await expect(AesCipher.decrypt(large.subarray(0, length))).rejects.toThrow();
  expect(await AesCipher.decrypt(small)).toEqual(new Uint8Array([98]));
});
