// WeChat and Apple accounts that sign a user in here.

import { type ApiReply, accepted, formOf, httpClient, Refusal } from '../common/httpClient.ts';
import type { ThirdParty } from '../common/routes.ts';
import { validPhoneNumber } from '../common/validators.ts';
import { getItem } from '../platform/secureStore.ts';
import { weChatAppId } from '../settings.ts';
import { redeemSignIn } from './signIn.ts';
import { sendSmsCode } from './smsCodes.ts';
import { symbols } from './thirdParty.ts';

/** Sends a code to the number of an existing account, when that account is free to be bound. */
export async function sendBindingCode(phoneNumber: string): Promise<void> {
  if (!validPhoneNumber(phoneNumber)) throw new Refusal('请输入正确的手机号');
  // The service wants 1 here whichever account is to be bound.
  const body = formOf({ phoneNumber, symbol: symbols.wx });
  const reply = await httpClient.post('/account/thirdpartyphonenumbercheck', body, true);
  if (reply.code === 220) throw new Refusal('该手机号尚未注册');
  if (reply.code === 505) throw new Refusal('该手机号已绑定第三方平台');
  await accepted(reply);
  await sendSmsCode(phoneNumber, 'thirdpartybind');
}

/** Binds the WeChat or Apple account of the last sign-in to the account with this number, and signs in. */
export async function bindAndSignIn(
  type: ThirdParty,
  phoneNumber: string,
  verificationCode: string,
): Promise<ApiReply> {
  const token = (await getItem('thirdToken')) ?? undefined;
  const body = { symbol: symbols[type], phoneNumber, verificationCode, token, inSetting: 0 };
  return redeemSignIn('/account/thirdpartybind', body);
}

export type Bindings = Record<ThirdParty, boolean>;

export async function loadBindings(): Promise<Bindings> {
  type Binding = { thirdPartySymbol: number; bound: boolean };
  const bindings = await accepted<Binding[]>(httpClient.get('/account/getthirdpartyinfoforuser'));
  const isBound = (symbol: number) =>
    bindings.some(({ thirdPartySymbol, bound }) => thirdPartySymbol === symbol && bound);
  return { wx: isBound(symbols.wx), apple: isBound(symbols.apple) };
}

/** `proof` is WeChat's authorisation code or the user's identifier at Apple. */
export async function bind(type: ThirdParty, proof: string): Promise<void> {
  const account = type === 'wx' ? { appId: weChatAppId, authCode: proof } : { userId: proof };
  const body = { symbol: symbols[type], ...account, inSetting: 1 };
  const reply = await httpClient.change('/account/thirdpartybind', body);
  if (reply.code === 507)
    throw new Refusal(`您的${type === 'wx' ? '微信' : 'Apple'}账户已被绑定，请勿重复绑定！`);
  await accepted(reply);
}

export async function unbind(type: ThirdParty): Promise<void> {
  const body = formOf({ symbol: symbols[type] });
  await accepted(httpClient.change('/account/thirdpartyunbind', body));
}
