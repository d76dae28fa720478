// SMS codes: nothing is sent, and every code is the same one. It holds for the phone number and the purpose
// that it was asked for, once.

import type { Data } from './data.ts';
import { fieldsOf, type LocalServer, ok, refuse } from './server.ts';
import { signInFirst, userOf } from './users.ts';

export const smsCode = '246810';

export function smsPaths(server: LocalServer, data: Data): void {
  server.on('POST /prod/account/sendsms', 'none', async call => {
    const { phoneNumber = '', mode = '' } = await fieldsOf(call);
    const owner = data.users.find(user => user.phoneNumber === phoneNumber);
    const wantsFree = mode === 'register' || mode === 'phonenumberbind';
    if (wantsFree && owner) return refuse(218, '该手机号已经被注册');
    if (!wantsFree && !owner) return refuse(220, '该手机号尚未注册');
    const ownOnly = mode === 'phonenumberunbind' || mode === 'accountclosedmode';
    if (ownOnly && owner !== userOf(data, call)) return signInFirst();
    data.smsCodes.add(`${mode} ${phoneNumber}`);
    return ok();
  });
}

export function redeemCode(data: Data, mode: string, phoneNumber = '', code = ''): boolean {
  return code === smsCode && data.smsCodes.delete(`${mode} ${phoneNumber}`);
}
