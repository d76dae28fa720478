import { useIsOnTop, useParams } from '../common/screen.ts';
import { AccountForm, FormButton, PhoneField, SmsCodeField } from './AccountForm.tsx';
import { bindAndSignIn, sendBindingCode } from './binding.ts';
import { finishSignIn } from './finishSignIn.ts';
import { useResend } from './smsCodes.ts';
import { useAccountForm } from './useAccountForm.ts';

/** Gives a WeChat or Apple account that nobody has bound yet to the owner of a phone number. */
export function BindAccountLoginScreen() {
  const { type } = useParams<'BindAccountLogin'>();
  const { toast, form, latest, change, say } = useAccountForm({ phoneNumber: '', code: '' });
  const resend = useResend(60);
  const isOnTop = useIsOnTop();

  async function bind() {
    const reply = await bindAndSignIn(type, latest().phoneNumber, latest().code);
    if (reply.code !== 200) say(reply.message);
    else if (isOnTop()) await finishSignIn();
  }

  return (
    <AccountForm toast={toast}>
      <PhoneField defaultValue={form.phoneNumber} getInput={phoneNumber => change({ phoneNumber })} />
      <SmsCodeField
        code={form.code}
        getCode={code => change({ code })}
        left={resend.left}
        onSend={() => resend.send(() => sendBindingCode(latest().phoneNumber, say))}
      />
      <FormButton name="绑定" onPress={bind} />
    </AccountForm>
  );
}
