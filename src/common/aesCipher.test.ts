import { createCipheriv } from 'node:crypto';
import { deflateSync } from 'node:zlib';
import { expect, onTestFinished, test, vi } from 'vitest';
import { AesCipher } from './aesCipher.ts';

function seal(content: Buffer): Uint8Array<ArrayBuffer> {
  const padding = 16 - (content.length % 16);
  const cipher = createCipheriv('aes-128-cbc', 'volmera-modelkey', 'volmera-vector-0').setAutoPadding(false);
  // The service fills the padding with any bytes. Only the last one tells the length.
  return new Uint8Array(
    cipher.update(Buffer.concat([content, Buffer.alloc(padding - 1), Buffer.of(padding)])),
  );
}

test('messages are handed over in the order in which they came', async () => {
  const [large, small] = [seal(deflateSync('a'.repeat(5_000_000))), seal(deflateSync('b'))];
  const order = vi.fn();
  await Promise.all(
    [large, small].map(body => AesCipher.decrypt(body).then(content => order(content.length))),
  );
  expect(order.mock.calls).toEqual([[5_000_000], [1]]);
  for (const length of [0, 17]) await expect(AesCipher.decrypt(large.subarray(0, length))).rejects.toThrow();
  expect(await AesCipher.decrypt(small)).toEqual(new Uint8Array([98]));
});

test('a message that inflates beyond what a phone holds is refused as such', async () => {
  const { mostBytes } = AesCipher;
  onTestFinished(() => void Object.assign(AesCipher, { mostBytes }));
  AesCipher.mostBytes = 1_000_000;
  const messages = [900_000, 1_100_000].map(size => seal(deflateSync(Buffer.alloc(size))));
  const [small, large] = messages.map(message => AesCipher.decrypt(message));
  await expect(large).rejects.toThrow(RangeError);
  expect(await small).toHaveLength(900_000);
});
