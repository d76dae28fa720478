import { createCipheriv } from 'node:crypto';
import { deflateSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { AesCipher } from './aesCipher.ts';

test('messages are handed over in the order in which they came', async () => {
  const seal = (text: string) => {
    const content = deflateSync(text);
    const padding = 16 - (content.length % 16);
    const cipher = createCipheriv('aes-128-cbc', 'volmera-modelkey', 'volmera-vector-0').setAutoPadding(
      false,
    );
    // The service fills the padding with anything: only its last byte tells the length.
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
