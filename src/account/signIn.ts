// The ways to sign in, as requests. The screens decide what to do with the reply.
import { AesCipher } from '../common/aesCipher.ts';
import { askForSession } from '../common/askForSession.ts';
import { type ApiReply, awaitChange, formOf } from '../common/httpClient.ts';
import type { ThirdParty } from '../common/routes.ts';
import { setItem } from '../platform/secureStore.ts';
import { clearWebView } from '../platform/webView.ts';
import { weChatAppId } from '../settings.ts';
import { forgetRecord } from './signOutUser.ts';
import { redeem } from './smsCodes.ts';
import { symbols } from './thirdParty.ts';

/** What signs the user in again when the session has lapsed. Only a password sign-in leaves one. */
export type SignInRecord = { username: string; encryptPassword: string };

export async function recordOf(username: string, password: string): Promise<SignInRecord> {
  return { username, encryptPassword: await AesCipher.encrypt(password) };
}

/** Sends a request that signs somebody in, and leaves nothing of the user before. */
async function requestSignIn<Data = unknown>(
  url: string,
  body: unknown,
  patience?: number,
): Promise<ApiReply<Data>> {
  await clearWebView().catch(error => console.error('web view', error));
  const reply = await askForSession<Data>(url, body, patience);
  // The former user's record would sign him in when this session lapses.
  if (reply.code === 200) await forgetRecord();
  return reply;
}

/** Signs somebody in with a proof that holds only once. When no answer comes, the user needs another proof. */
export function redeemSignIn<Data = unknown>(url: string, body: unknown): Promise<ApiReply<Data>> {
  return redeem(awaitChange(() => requestSignIn<Data>(url, body, 30_000)));
}

export function signInWithPassword({ username, encryptPassword }: SignInRecord): Promise<ApiReply> {
  return requestSignIn('/account/login', { username, password: encryptPassword });
}

export function signInWithCode(phoneNumber: string, verificationCode: string): Promise<ApiReply> {
  const form = formOf({ phoneNumber, verificationCode, rememberMe: 'true' });
  return redeemSignIn('/account/verificationcodelogin', form);
}

/** `proof` is WeChat's authorisation code or the user's identifier at Apple. */
export async function signInWithThirdParty(type: ThirdParty, proof: string): Promise<ApiReply> {
  const body =
    type === 'wx'
      ? { code: proof, symbol: symbols.wx, appId: weChatAppId }
      : { code: '', symbol: symbols.apple, appId: '', userId: proof };
  const reply = await redeemSignIn<string>('/account/thirdpartylogin', body);
  if (reply.code === 406) await setItem('thirdToken', reply.data);
  return reply;
}
