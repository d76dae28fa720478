// The signed-in user's picture, nickname and phone number. The store takes them over once the service has them.

import { eventBus } from '../common/eventBus.ts';
import { type ApiReply, accepted, formOf, httpClient } from '../common/httpClient.ts';
import { identityManager } from '../common/identityManager.ts';
import { shrinkPhoto } from '../platform/photos.ts';
import { redeem } from './smsCodes.ts';

export async function saveNickName(nickname: string): Promise<void> {
  await accepted(httpClient.change('/setNickName', formOf({ nickname })), '保存失败');
  identityManager.setNickName(nickname);
  // The lists of projects name their owners.
  eventBus.emit('loadAnew');
}

export async function changeAvatar(photo: Blob): Promise<void> {
  const avatar = await shrinkPhoto(photo, 800, 0.8);
  await accepted(httpClient.change('/setAvatar', formOf({ avatar })));
  identityManager.setAvatar(avatar);
}

const wrongCode = '验证码错误,请重试';

/** Proves the number that the account has. Answers the token that allows another one. */
export function proveOldNumber(oldPhoneNumber: string, code: string): Promise<string> {
  const body = formOf({ oldPhoneNumber, code });
  const path = '/account/checkchangephonenumbercode';
  const reply = redeem(httpClient.change<ApiReply<string>>(path, body));
  return accepted(reply, wrongCode);
}

/** Binds a first number; with the token of `proveOldNumber` it takes the place of the old one. */
export async function bindNumber(phone: string, code: string, token?: string): Promise<void> {
  const oldPhoneNumber = identityManager.state.phoneNumber;
  const reply = token
    ? httpClient.change(
        '/account/changephonenumberbytoken',
        formOf({ newPhoneNumber: phone, oldPhoneNumber, code, token }),
      )
    : httpClient.change('/account/bindphonenumber', formOf({ phoneNumber: phone, verificationCode: code }));
  await accepted(reply, wrongCode);
  identityManager.setPhoneNumber(phone);
}

/** Covers the middle, as in 138****0001: only the owner recognises the number. */
export function maskPhoneNumber(phoneNumber: string, cover = '****'): string {
  return phoneNumber.slice(0, 3) + cover + phoneNumber.slice(7);
}
