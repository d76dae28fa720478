// WeChat and Apple accounts that sign a user in here.

import { type ApiReply, formOf, httpClient } from '../common/httpClient.ts';
import type { ThirdParty } from '../common/routes.ts';
import { weChatAppId } from '../common/settings.ts';
import { validPhoneNumber } from '../common/validators.ts';
import type { Say } from '../common/widgets/Toast.tsx';
import { getItem } from '../platform/secureStore.ts';
import { requestSignIn } from './signIn.ts';
import { sendSmsCode } from './smsCodes.ts';
import { symbols } from './thirdParty.ts';

/** Sends a code to the number of an existing account, when that account is free to be bound. */
export async function sendBindingCode(phoneNumber: string, say: Say): Promise<boolean> {
  if (!validPhoneNumber(phoneNumber)) {
    say('请输入正确的手机号');
    return false;
  }
  // The service wants 1 here whichever account is to be bound.
  const body = formOf({ phoneNumber, symbol: symbols.wx });
  const { code } = await httpClient.post('/account/thirdpartyphonenumbercheck', body, true);
  if (code === 220) say('该手机号尚未注册');
  if (code === 505) say('该手机号已绑定第三方平台');
  return code === 200 && sendSmsCode(phoneNumber, 'thirdpartybind', say);
}

/** Binds the WeChat or Apple account of the last sign-in to the account with this number, and signs in. */
export async function bindAndSignIn(
  type: ThirdParty,
  phoneNumber: string,
  verificationCode: string,
): Promise<ApiReply> {
  const token = (await getItem('thirdToken')) ?? undefined;
  const body = { symbol: symbols[type], phoneNumber, verificationCode, token, inSetting: 0 };
  return requestSignIn('/account/thirdpartybind', body);
}

export type Bindings = Record<ThirdParty, boolean>;

export async function loadBindings(): Promise<Bindings | string> {
  type Binding = { thirdPartySymbol: number; bound: boolean };
  const reply = await httpClient.get<ApiReply<Binding[]>>('/account/getthirdpartyinfoforuser');
  if (reply.code !== 200) return reply.message;
  const isBound = (symbol: number) =>
    reply.data.some(({ thirdPartySymbol, bound }) => thirdPartySymbol === symbol && bound);
  return { wx: isBound(symbols.wx), apple: isBound(symbols.apple) };
}

/** `proof` is WeChat's authorisation code or the user's identifier at Apple. Answers what went wrong. */
export async function bind(type: ThirdParty, proof: string): Promise<string | undefined> {
  const account = type === 'wx' ? { appId: weChatAppId, authCode: proof } : { userId: proof };
  const body = { symbol: symbols[type], ...account, inSetting: 1 };
  const { code, message } = await httpClient.post('/account/thirdpartybind', body);
  if (code === 200) return;
  if (code === 507) return `您的${type === 'wx' ? '微信' : 'Apple'}账户已被绑定，请勿重复绑定！`;
  return type === 'wx' ? message : `res.message = ${message}`;
}

export async function unbind(type: ThirdParty): Promise<string | undefined> {
  const { code, message } = await httpClient.post(
    '/account/thirdpartyunbind',
    formOf({ symbol: symbols[type] }),
    true,
  );
  return code === 200 ? undefined : message;
}
