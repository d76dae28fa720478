// The ways to sign in, as requests.
import { AesCipher } from '../common/aesCipher.ts';
import { httpClient } from '../common/httpClient.ts';
import { finishSignIn } from './finishSignIn.ts';

/** Answers what to tell the user, or nothing when signed in. */
export async function signInWithPassword(username: string, password: string): Promise<string | undefined> {
  const encryptPassword = await AesCipher.encrypt(password);
  const reply = await httpClient.post('/account/login', { username, password: encryptPassword });
  if (reply.code !== 200) return reply.message;
  await finishSignIn({ username, encryptPassword });
}
