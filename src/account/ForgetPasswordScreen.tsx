import { navigation } from '../common/navigation.ts';
import { useIsOnTop } from '../common/screen.ts';
import { useDelay } from '../common/useDelay.ts';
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
  const { toast, form, latest, change, say, apply } = useAccountForm(emptyReset);
  const resend = useResend(60);
  const isOnTop = useIsOnTop();
  const later = useDelay();

  function sendCode() {
    const { phoneNumber } = latest();
    const verdict = checkPhoneNumber(phoneNumber);
    apply(verdict);
    if (verdict.change?.phoneNumberValid) resend.send(() => sendSmsCode(phoneNumber, 'changepassword', say));
  }

  async function next() {
    const verdict = await checkCode(latest());
    apply(verdict);
    if (verdict.change) resend.stop();
  }

  async function submit() {
    const obstacle = findObstacle(latest());
    if (obstacle) return apply(obstacle);
    const reply = await changePassword(latest());
    say(reply.code === 200 ? '修改成功' : reply.message);
    if (reply.code === 200) later(1000, () => isOnTop() && navigation.goBack());
  }

  if (form.changePasswordToken === undefined)
    return (
      <AccountForm toast={toast}>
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
    <AccountForm toast={toast}>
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
