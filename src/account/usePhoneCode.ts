import { useState } from 'react';
import { accepted, Refusal } from '../common/httpClient.ts';
import { say } from '../common/notice.ts';
import { validPhoneNumber } from '../common/validators.ts';
import { requestSmsCode, useResend } from './smsCodes.ts';

const seconds = 60;

type Purpose = 'phonenumberbind' | 'phonenumberunbind';

async function sendCode(phoneNumber: string, mode: Purpose): Promise<void> {
  const reply = await requestSmsCode(phoneNumber, mode);
  if (reply.code === 218) throw new Refusal('该手机号已经被注册');
  await accepted(reply);
}

/** The send button of the screens that prove a phone number of the signed-in user. Its text counts down. */
export function usePhoneCode(mode: Purpose) {
  const [sent, setSent] = useState(0);
  // The button keeps its text for the first second, then counts from 59 down to 0.
  const { left, after } = useResend(seconds + 1);
  const isCounting = left > 0 && left <= seconds;
  const isRepeated = sent > (left > 0 ? 1 : 0);

  return {
    left,
    btnTitle: isCounting ? `${left - 1}s` : isRepeated ? '再次发送' : '发送验证码',
    async send(phoneNumber: string, whenSent?: () => void) {
      if (!validPhoneNumber(phoneNumber)) return say('请输入正确的手机号');
      if (left > 0) return say('请耐心等待60秒后再试');
      await after(sendCode(phoneNumber, mode));
      setSent(sent + 1);
      say('验证码已发送，请注意查收');
      whenSent?.();
    },
  };
}
