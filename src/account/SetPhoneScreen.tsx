import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { useIsOnTop, useParams } from '../common/screen.ts';
import { AccountForm, FormButton, PhoneField, SmsCodeField } from './AccountForm.tsx';
import { bindNumber } from './profile.ts';
import { useAccountForm } from './useAccountForm.ts';
import { usePhoneCode } from './usePhoneCode.ts';

/** Binds the account's first phone number, or another one after the old one has been proved. */
export function SetPhoneScreen() {
  const token = useParams<'SetPhone'>()?.token;
  const { form, latest, change } = useAccountForm({
    phone: '',
    verificationCode: '',
    bindBtnState: true,
  });
  const sms = usePhoneCode('phonenumberbind');
  const isOnTop = useIsOnTop();

  async function bind() {
    await bindNumber(latest().phone, latest().verificationCode, token);
    say('绑定成功');
    if (isOnTop()) navigation.navigate('SetUp');
  }

  return (
    <AccountForm>
      <PhoneField name="请输入您的手机号" defaultValue={form.phone} getInput={phone => change({ phone })} />
      <SmsCodeField
        name="获取到的验证码"
        code={form.verificationCode}
        getCode={verificationCode => change({ verificationCode })}
        left={sms.left}
        sendText={sms.btnTitle}
        onSend={() => sms.send(latest().phone, () => change({ bindBtnState: false }))}
      />
      <FormButton name="绑定" disabled={form.bindBtnState} onPress={bind} />
    </AccountForm>
  );
}
