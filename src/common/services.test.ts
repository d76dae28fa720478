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
  const seal = async (text: string) => {
    const bytes = new Blob([text]).stream().pipeThrough(new CompressionStream('deflate'));
    const key = await crypto.subtle.importKey('raw', Buffer.from('volmera-modelkey'), 'AES-CBC', false, [
      'encrypt',
    ]);
    const algorithm = { name: 'AES-CBC', iv: Buffer.from('volmera-vector-0') };
    return new Uint8Array(
      await crypto.subtle.encrypt(algorithm, key, await new Response(bytes).arrayBuffer()),
    );
  };
  const [large, small] = [await seal('a'.repeat(5_000_000)), await seal('b')];
  const order = vi.fn();
  await Promise.all(
    [large, small].map(body => AesCipher.decrypt(body).then(content => order(content.length))),
  );
  expect(order.mock.calls).toEqual([[5_000_000], [1]]);
  await expect(AesCipher.decrypt(large.subarray(0, 17))).rejects.toThrow();
  expect(await AesCipher.decrypt(small)).toEqual(new Uint8Array([98]));
});
