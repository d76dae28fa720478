// Model messages as the service sends them: one of two forms, deflated and enciphered.
import { createCipheriv } from 'node:crypto';
import { deflateSync } from 'node:zlib';
import { settings } from '../../settings.ts';
import { writeFlatBuffer } from './flatBuffer.ts';
import { writeJson } from './json.ts';
import type { PlainMessage } from './records.ts';

/** 0 sends messages as JSON, 1 as FlatBuffers. */
export type DataMode = 0 | 1;

/** `writeMessage({ Mode: 'create', Data: { AddElements: [...] } })` */
export function writeMessage(message: PlainMessage, dataMode: DataMode = 1): Uint8Array {
  return seal(dataMode === 1 ? writeFlatBuffer(message) : Buffer.from(writeJson(message)));
}

export function seal(content: Uint8Array): Uint8Array {
  const cipher = createCipheriv('aes-128-cbc', settings.VITE_MODEL_KEY ?? '', settings.VITE_AES_IV ?? '');
  return new Uint8Array(Buffer.concat([cipher.update(deflateSync(content)), cipher.final()]));
}
