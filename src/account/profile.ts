// The signed-in user's picture, nickname and phone number. The store takes them over once the service has them.
import { globalStore, setAvatar, setNickName, setPhoneNumber } from '../common/globalStore.ts';
import { type ApiReply, formOf, httpClient } from '../common/httpClient.ts';
import { userSession } from '../common/userSession.ts';
import { shrinkPhoto } from '../platform/photos.ts';

export async function saveNickName(nickname: string): Promise<boolean> {
  const current = userSession.watch();
  const reply = await httpClient.post('/setNickName', formOf({ nickname }), true);
  if (reply.code === 200 && current()) globalStore.dispatch(setNickName(nickname));
  return reply.code === 200;
}

export async function changeAvatar(photo: Blob): Promise<boolean> {
  const current = userSession.watch();
  try {
    const avatar = await shrinkPhoto(photo, 800, 0.8);
    const reply = await httpClient.post('/setAvatar', formOf({ avatar }), true);
    if (reply.code === 200 && current()) globalStore.dispatch(setAvatar(avatar));
    return reply.code === 200;
  } catch (error) {
    console.error('setAvatar', error);
    return false;
  }
}

/** Proves the number that the account has. Answers the token that allows another one. */
export async function proveOldNumber(oldPhoneNumber: string, code: string): Promise<string | undefined> {
  const body = formOf({ oldPhoneNumber, code });
  const reply = await httpClient.post<ApiReply<string>>('/account/checkchangephonenumbercode', body, true);
  return reply.code === 200 ? reply.data : undefined;
}

/** Binds a first number; with the token of `proveOldNumber` it takes the place of the old one. */
export async function bindNumber(phone: string, code: string, token?: string): Promise<boolean> {
  const current = userSession.watch();
  const oldPhoneNumber = globalStore.getState().identityManager.phoneNumber;
  const reply = token
    ? await httpClient.post(
        '/account/changephonenumberbytoken',
        formOf({ newPhoneNumber: phone, oldPhoneNumber, code, token }),
        true,
      )
    : await httpClient.post(
        '/account/bindphonenumber',
        formOf({ phoneNumber: phone, verificationCode: code }),
        true,
      );
  if (reply.code === 200 && current()) globalStore.dispatch(setPhoneNumber(phone));
  return reply.code === 200;
}

/** Covers the middle, as in 138****0001: only the owner recognises the number. */
export function maskPhoneNumber(phoneNumber: string, cover = '****'): string {
  return phoneNumber.slice(0, 3) + cover + phoneNumber.slice(7);
}
