// Who is signed in, and how passwords are kept.
import { createCipheriv, randomUUID } from 'node:crypto';
import type { Data, User } from './data.ts';
import { type Call, ok } from './server.ts';
import { settings } from './settings.ts';

export function userOf(data: Data, { session }: Call): User | undefined {
  return data.users.find(({ username }) => username === data.sessions.get(session));
}

export function signIn(data: Data, call: Call, user: User) {
  const session = randomUUID();
  data.sessions.set(session, user.username);
  call.signIn(session);
  return ok();
}

export function encipher(password: string): string {
  const key = Buffer.from(settings.VITE_PASSWORD_KEY ?? '', 'latin1');
  const vector = Buffer.from(settings.VITE_AES_IV ?? '', 'latin1');
  const cipher = createCipheriv('aes-128-cbc', key, vector);
  return cipher.update(password, 'latin1', 'base64') + cipher.final('base64');
}
