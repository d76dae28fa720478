import { accepted } from '../common/httpClient.ts';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { pause } from '../common/pause.ts';
import { useIsOnTop } from '../common/screen.ts';
import { AccountForm, FormButton, PhoneField, SmsCodeField } from './AccountForm.tsx';
import { PasswordFields } from './PasswordFields.tsx';
import {
  changePassword,
  checkCode,
  checkConfirmPassword,
  checkPassword,
  checkPhoneNumber,
  emptyReset,
  findObstacle,
} from './passwordReset.ts';
import { sendSmsCode, useResend } from './smsCodes.ts';
import { useAccountForm } from './useAccountForm.ts';

export function ForgetPasswordScreen() {
  const { form, latest, change, apply } = useAccountForm(emptyReset);
  const resend = useResend(60);
  const isOnTop = useIsOnTop();

  async function sendCode() {
    const { phoneNumber } = latest();
    const verdict = checkPhoneNumber(phoneNumber);
    apply(verdict);
    if (verdict.change?.phoneNumberValid) await resend.after(sendSmsCode(phoneNumber, 'changepassword'));
  }

  async function next() {
    const verdict = await checkCode(latest());
    apply(verdict);
    if (verdict.change) resend.stop();
  }

  async function submit() {
    const obstacle = findObstacle(latest());
    if (obstacle) return apply(obstacle);
    await accepted(changePassword(latest()));
    say('修改成功');
    await pause(1000);
    if (isOnTop()) navigation.goBack();
  }

  if (form.changePasswordToken === undefined)
    return (
      <AccountForm>
        <PhoneField
          name="请输入您注册时使用的手机号"
          defaultValue={form.phoneNumber}
          getInput={phoneNumber => change({ phoneNumber })}
        />
        <SmsCodeField
          code={form.code}
          getCode={code => change({ code })}
          left={resend.left}
          onSend={sendCode}
        />
        <FormButton name="下一步" onPress={next} />
      </AccountForm>
    );

  return (
    <AccountForm>
      <PasswordFields
        name="新密码"
        form={form}
        change={change}
        checkPassword={() => apply(checkPassword(latest()))}
        checkConfirmPassword={() => apply(checkConfirmPassword(latest()))}
      />
      <FormButton name="修改密码" onPress={submit} />
    </AccountForm>
  );
}
