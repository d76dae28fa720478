import { useEffect, useState } from 'react';
import { validPhoneNumber } from '../common/validators.ts';
import type { Say } from '../common/widgets/Toast.tsx';
import { requestSmsCode, useResend } from './smsCodes.ts';

const seconds = 60;

/** The send button of the screens that prove a phone number of the signed-in user. Its text counts down. */
export function usePhoneCode(mode: 'phonenumberbind' | 'phonenumberunbind', say: Say) {
  const [btnTitle, setBtnTitle] = useState('发送验证码');
  // The text stays for the first second, and 0 has a second of its own.
  const { left, send } = useResend(seconds + 1);
  useEffect(() => {
    if (left === 0) setBtnTitle(title => (title === '发送验证码' ? title : '再次发送'));
    else if (left <= seconds) setBtnTitle(`${left - 1}s`);
  }, [left]);

  return {
    left,
    btnTitle,
    send(phoneNumber: string, sent?: () => void) {
      if (!validPhoneNumber(phoneNumber)) return say('请输入正确的手机号');
      if (left > 0) return say('请耐心等待60秒后再试');
      send(async () => {
        const { code } = await requestSmsCode(phoneNumber, mode);
        if (code === 218) say('该手机号已经被注册');
        if (code !== 200) return false;
        say('验证码已发送，请注意查收');
        sent?.();
        return true;
      });
    },
  };
}
