import { DataModeType, dataMode } from './dataMode.ts';
import { aesVector, modelKey, passwordKey } from './settings.ts';

const vector = stringToBytes(aesVector);
const keys = new Map<string, Promise<CryptoKey>>();

function aesKey(text: string): Promise<CryptoKey> {
  let key = keys.get(text);
  if (!key) {
    key = crypto.subtle.importKey('raw', stringToBytes(text), 'AES-CBC', false, ['encrypt', 'decrypt']);
    keys.set(text, key);
  }
  return key;
}

function stringToBytes(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from({ length: text.length }, (_, i) => text.charCodeAt(i));
}

/** The inflated bytes stand in a buffer of their own from offset 0: typed views need that alignment. */
async function inflate(bytes: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>> {
  const stream = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('deflate'));
  return new Uint8Array(await new Response(stream).arrayBuffer());
}

async function open(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array | string> {
  const plain = await crypto.subtle.decrypt({ name: 'AES-CBC', iv: vector }, await aesKey(modelKey), bytes);
  const content = await inflate(plain);
  return dataMode === DataModeType.FlatBuffer ? content : new TextDecoder().decode(content);
}

let lastOpened: Promise<unknown> = Promise.resolve();

export const AesCipher = {
  stringToBytes,

  /** The service compares cipher texts: the same text must always give the same one. */
  async encrypt(text: string): Promise<string> {
    const algorithm = { name: 'AES-CBC', iv: vector };
    const bytes = await crypto.subtle.encrypt(algorithm, await aesKey(passwordKey), stringToBytes(text));
    return btoa(String.fromCharCode(...new Uint8Array(bytes)));
  },

  /** Messages are opened side by side and handed over in the order in which they came. */
  async decrypt(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array | string> {
    const before = lastOpened;
    const message = open(bytes);
    lastOpened = Promise.allSettled([before, message]);
    await before;
    return message;
  },
};
