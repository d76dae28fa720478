import { accepted } from '../common/httpClient.ts';
import { useParams } from '../common/screen.ts';
import { AccountForm, FormButton, PhoneField, SmsCodeField } from './AccountForm.tsx';
import { bindAndSignIn, sendBindingCode } from './binding.ts';
import { finishSignIn } from './finishSignIn.ts';
import { useResend } from './smsCodes.ts';
import { useAccountForm } from './useAccountForm.ts';

/** Gives a WeChat or Apple account that nobody has bound yet to the owner of a phone number. */
export function BindAccountLoginScreen() {
  const { type } = useParams<'BindAccountLogin'>();
  const { form, latest, change } = useAccountForm({ phoneNumber: '', code: '' });
  const resend = useResend(60);

  async function bind() {
    await accepted(bindAndSignIn(type, latest().phoneNumber, latest().code));
    await finishSignIn();
  }

  return (
    <AccountForm>
      <PhoneField defaultValue={form.phoneNumber} getInput={phoneNumber => change({ phoneNumber })} />
      <SmsCodeField
        code={form.code}
        getCode={code => change({ code })}
        left={resend.left}
        onSend={() => resend.after(sendBindingCode(latest().phoneNumber))}
      />
      <FormButton name="绑定" onPress={bind} />
    </AccountForm>
  );
}
