// Passwords reach the service as the app enciphers them, under a key that every app has. So only salted hashes are kept.
import { createCipheriv, randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { User } from './records.ts';
import { settings } from './settings.ts';

/** As the app does. */
export function encipher(password: string): string {
  const key = Buffer.from(settings.VITE_PASSWORD_KEY ?? '', 'latin1');
  const vector = Buffer.from(settings.VITE_AES_IV ?? '', 'latin1');
  const cipher = createCipheriv('aes-128-cbc', key, vector);
  return cipher.update(password, 'latin1', 'base64') + cipher.final('base64');
}

const hashAside: (enciphered: string, salt: string, length: number) => Promise<Buffer> = promisify(scrypt);

/** The app enciphers the empty password of a user who signs in by WeChat or Apple, too. */
const isNone = (enciphered: string) => enciphered === '' || enciphered === encipher('');

/** Where there is no password, the hash is "" and nothing opens it. */
export function hashed(enciphered: string): string {
  const salt = randomBytes(16).toString('base64');
  return isNone(enciphered) ? '' : `${salt} ${scryptSync(enciphered, salt, 32).toString('base64')}`;
}

/** Begin the tries that wait, by the user whose password is being tried. */
const waiting = new Map<string, (() => void)[]>();

/**
 * A try takes long, and anybody can make many at once. So only one at a time is made at each password: that leaves threads to
 * other users and to files. The latest comes first, since whoever has made many before it is hardly the user himself.
 */
export async function isPasswordOf(user: User, enciphered: string): Promise<boolean> {
  const line = waiting.get(user.id);
  if (line) await new Promise<void>(begin => line.push(begin));
  else waiting.set(user.id, []);
  try {
    return await opens(enciphered, user);
  } finally {
    const next = waiting.get(user.id)?.pop();
    if (next) next();
    else waiting.delete(user.id);
  }
}

async function opens(enciphered: string, user: User): Promise<boolean> {
  const { password: kept } = user;
  const [salt = '', known = ''] = kept.split(' ');
  if (known === '' || isNone(enciphered)) return false;
  const hash = await hashAside(enciphered, salt, 32);
  // He may have changed it meanwhile.
  return timingSafeEqual(hash, Buffer.from(known, 'base64')) && user.password === kept;
}
