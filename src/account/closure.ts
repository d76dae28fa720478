// Closing an account: the service asks for the strongest proof that the account can give.

import {
  type ApiReply,
  accepted,
  formOf,
  httpClient,
  OutcomeUnknown,
  SessionEnded,
} from '../common/httpClient.ts';
import { identityManager } from '../common/identityManager.ts';
import { renewSession } from '../common/lapsedSession.ts';
import { reasonOf, say } from '../common/notice.ts';
import type { Routes, ThirdParty } from '../common/routes.ts';
import type { Device } from '../platform/device.ts';
import { weChatAppId } from '../settings.ts';
import { maskPhoneNumber } from './profile.ts';
import { requestSmsCode } from './smsCodes.ts';
import { symbols } from './thirdParty.ts';

export type AuthWays = {
  phoneNumber?: string;
  password?: string;
  thirdInfos?: { 微信?: string; 苹果?: string };
};

export function askAuthWays(): Promise<AuthWays> {
  return accepted(httpClient.get<ApiReply<AuthWays>>('/account/authWayInfo'));
}

/** Apple accounts can prove something only where Apple signs in. */
export function chooseProof(ways: AuthWays, device: Device): Routes['VerifyClose'] {
  const weChat = Boolean(ways.thirdInfos?.微信);
  const apple = Boolean(ways.thirdInfos?.苹果) && device === 'ios';
  if (ways.phoneNumber) return { type: 1 };
  if (ways.password) return { type: 2 };
  return weChat || apple ? { type: 3, third: [weChat, apple] } : { type: 4 };
}

/** Sends a code to the account's number. Answers the line that tells so, and whether a code is on its way. */
export async function sendClosingCode(): Promise<{ isSend: boolean; message: string }> {
  const { userName } = identityManager.state;
  let masked = '*** **** ****';
  try {
    const body = formOf({ username: userName });
    const user = httpClient.post<ApiReply<{ phoneNumber?: string }>>('/account/getuserinfo', body, true);
    const { phoneNumber } = await accepted(user);
    if (!phoneNumber) throw new Error('the service knows no phone number');
    masked = maskPhoneNumber(phoneNumber, ' **** ');
    await accepted(requestSmsCode(phoneNumber, 'accountclosedmode'));
    return { isSend: true, message: `已发送验证码至 ${masked}` };
  } catch (error) {
    console.error('closing code', error);
    if (!(error instanceof SessionEnded)) say(reasonOf(error));
    return { isSend: false, message: `发送验证码至 ${masked}失败` };
  }
}

/** The address of a picture whose text proves that somebody reads it. */
export function askPictureCode(): Promise<string> {
  return accepted(httpClient.get<ApiReply<string>>('/account/graphVerificationCode'));
}

export type Proof = { credential: string; third?: ThirdParty };

export async function closeAccount(checkMode: number, { credential, third }: Proof): Promise<void> {
  const account = third && { thirdPartySymbol: symbols[third], appId: weChatAppId };
  // The password goes out as it was typed: this request takes no enciphered one.
  const body = formOf({ checkMode, credential, ...account });
  try {
    await accepted(httpClient.change('/account/closeAccount', body), '注销失败，请稍后再试');
  } catch (error) {
    if (!(error instanceof OutcomeUnknown)) throw error;
    // A closed account has no session, and none can be had.
    const session = await renewSession().catch(() => Promise.reject(error));
    if (session !== 'lapsed') throw new Error('the account is still there');
  }
}
