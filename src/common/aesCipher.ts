import { aesVector, modelKey, passwordKey } from '../settings.ts';
import { DataModeType, dataMode } from './dataMode.ts';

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

/** So many bytes are inflated at a time. Whatever they grow to, the memory holds it before its size is checked. */
const pieceSize = 65_536;

function inPieces(bytes: Uint8Array<ArrayBuffer>): ReadableStream<Uint8Array<ArrayBuffer>> {
  let at = 0;
  return new ReadableStream({
    pull(controller) {
      if (at < bytes.length) controller.enqueue(bytes.subarray(at, at + pieceSize));
      else controller.close();
      at += pieceSize;
    },
  });
}

/**
 * The inflated bytes get a buffer of their own and begin at offset 0, because typed views need that alignment. With a
 * `Blob` and a `Response` it would take half as long again.
 */
async function inflate(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const reader = inPieces(bytes).pipeThrough(new DecompressionStream('deflate')).getReader();
  const parts: Uint8Array[] = [];
  let length = 0;
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    parts.push(next.value);
    length += next.value.length;
    if (length > AesCipher.mostBytes) throw new RangeError('the message is too large');
  }
  return joined(parts, length);
}

function joined(parts: readonly Uint8Array[], length: number): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(length);
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** The service sets only the last byte of the padding. The platform checks all of it and would refuse the message. */
async function decipher(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const key = await aesKey(modelKey);
  // The platform always removes a padding, so the message gets one more block that holds nothing else.
  const iv = bytes.slice(-16);
  const end = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-CBC', iv }, key, new Uint8Array()));
  const whole = new Uint8Array(bytes.length + end.length);
  whole.set(bytes);
  whole.set(end, bytes.length);
  const plain = new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-CBC', iv: vector }, key, whole));
  return plain.subarray(0, plain.length - (plain.at(-1) ?? 0));
}

async function open(bytes: Uint8Array<ArrayBuffer>, mode: DataModeType): Promise<Uint8Array | string> {
  const content = await inflate(await decipher(bytes));
  return mode === DataModeType.FlatBuffer ? content : new TextDecoder().decode(content);
}

let lastOpened: Promise<void> = Promise.resolve();

export const AesCipher = {
  /** A message of some hundred kilobytes can inflate to more than any phone can hold. */
  mostBytes: 512 * 1024 ** 2,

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
    const message = open(bytes, dataMode);
    // Only the end of the last one is kept. A chain of results would hold every message in memory.
    lastOpened = Promise.allSettled([before, message]).then(() => {});
    await before;
    return message;
  },
};
