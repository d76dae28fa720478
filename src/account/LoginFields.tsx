import { say } from '../common/notice.ts';
import { validPhoneNumber } from '../common/validators.ts';
import { FormField, PhoneField, SmsCodeField } from './AccountForm.tsx';
import { sendSmsCode, type useResend } from './smsCodes.ts';

export const emptyLogin = { isByCode: false, username: '', password: '', phoneNumber: '', code: '' };

type Login = typeof emptyLogin;

/** Asks for what the user has left empty. */
export function gapIn({ isByCode, username, password, phoneNumber, code }: Login): string | undefined {
  const needed = isByCode
    ? { '请填写手机号！': phoneNumber, '请填写验证码！': code }
    : { '请填写用户名！': username, '请填写密码！': password };
  return Object.entries(needed).find(([, text]) => !text)?.[0];
}

type Props = { form: Login; change: (part: Partial<Login>) => void; resend: ReturnType<typeof useResend> };

/** A user name with its password, or a phone number with a code. */
export function LoginFields({ form, change, resend }: Props) {
  const { isByCode, username, password, phoneNumber, code } = form;

  async function sendCode() {
    if (!validPhoneNumber(phoneNumber)) return say('请输入正确的手机号');
    await resend.after(sendSmsCode(phoneNumber, 'login'));
  }

  return isByCode ? (
    <>
      <PhoneField key="phone" defaultValue={phoneNumber} getInput={typed => change({ phoneNumber: typed })} />
      <SmsCodeField
        key="code"
        code={code}
        getCode={typed => change({ code: typed })}
        left={resend.left}
        onSend={sendCode}
      />
    </>
  ) : (
    <>
      <FormField
        key="username"
        name="用户名/手机号"
        defaultValue={username}
        getInput={typed => change({ username: typed })}
        autoComplete="username"
      />
      <FormField
        key="password"
        name="密码"
        isPassWord
        defaultValue={password}
        getInput={typed => change({ password: typed })}
        autoComplete="current-password"
      />
    </>
  );
}
