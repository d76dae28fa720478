import { useEffect, useState } from 'react';
import { attempt } from '../common/attempt.ts';
import { accepted } from '../common/httpClient.ts';
import { navigation } from '../common/navigation.ts';
import { failingAs, say } from '../common/notice.ts';
import { pause } from '../common/pause.ts';
import { useIsOnTop, useParams } from '../common/screen.ts';
import { watch } from '../common/watch.ts';
import { deleteItem, getItem } from '../platform/secureStore.ts';
import {
  AccountForm,
  FormButton,
  FormField,
  Hint,
  PhoneField,
  SmsCodeField,
  TextLink,
} from './AccountForm.tsx';
import { ConsentRow } from './ConsentRow.tsx';
import { PasswordFields } from './PasswordFields.tsx';
import { QuestionnaireFields } from './QuestionnaireFields.tsx';
import {
  checkConfirmPassword,
  checkOrganization,
  checkPassword,
  checkPhoneNumber,
  checkUserName,
  emptyRegistration,
  findObstacle,
  isComplete,
  register,
} from './registration.ts';
import { sendSmsCode, useResend } from './smsCodes.ts';
import { useAccountForm } from './useAccountForm.ts';

const goLogin = () => navigation.replace('Login');

export function RegisterScreen() {
  const third = useParams<'Register'>()?.type;
  const { form, latest, change, apply } = useAccountForm({
    ...emptyRegistration,
    passwordValid: third !== undefined,
    againPasswordValid: third !== undefined,
  });
  const resend = useResend(180);
  const isOnTop = useIsOnTop();
  const thirdToken = useThirdToken();

  async function leaveUserName() {
    // A password that was refused for being the name may be good now.
    if (!latest().passwordValid) apply({ ...checkPassword(latest()), message: undefined });
    const holds = watch(() => latest().userName);
    const verdict = await checkUserName(latest().userName);
    if (holds()) apply(verdict);
  }

  async function sendCode() {
    const { phoneNumber } = latest();
    const verdict = checkPhoneNumber(phoneNumber);
    apply(verdict);
    if (verdict.change?.phoneNumberValid) await resend.after(sendSmsCode(phoneNumber, 'register'));
  }

  async function regist() {
    let obstacle = await findObstacle(latest(), third);
    if (obstacle?.change?.usernameValid) {
      apply(obstacle);
      obstacle = await findObstacle(latest(), third);
    }
    if (obstacle) return apply(obstacle);
    await failingAs('注册失败，请稍后再试', accepted(register(latest(), third, thirdToken)));
    say('注册成功');
    deleteItem('thirdToken').catch(error => console.error('thirdToken', error));
    await pause(1000);
    if (isOnTop()) goLogin();
  }

  return (
    <AccountForm>
      <FormField
        name="用户名"
        defaultValue={form.userName}
        getInput={userName => change({ userName })}
        onBlur={() => attempt(leaveUserName)}
        autoComplete="username"
      />
      {!third && (
        <PasswordFields
          name="密码"
          form={form}
          change={change}
          checkPassword={() => apply(checkPassword(latest()))}
          checkConfirmPassword={() => apply(checkConfirmPassword(latest()))}
        />
      )}
      {/* Before the code for the phone, which is valid for a minute only. */}
      <QuestionnaireFields form={form.questionnaire} change={questionnaire => change({ questionnaire })} />
      <PhoneField
        defaultValue={form.phoneNumber}
        getInput={phoneNumber => change({ phoneNumber })}
        onBlur={() => apply(checkPhoneNumber(latest().phoneNumber))}
      />
      <SmsCodeField
        code={form.code}
        getCode={code => change({ code })}
        left={resend.left}
        onSend={sendCode}
      />
      <Hint>* 验证码1分钟之内有效</Hint>
      <FormField
        name="公司或组织"
        defaultValue={form.organization}
        getInput={organization => change({ organization, organizationValid: organization !== '' })}
        onBlur={() => apply(checkOrganization(latest().organization))}
        autoComplete="organization"
      />
      <TextLink name="已有账号，去登陆" onPress={goLogin} />
      <FormButton name="注册" disabled={!isComplete(form)} onPress={regist} />
      <ConsentRow isAgree={form.isAgree} toggle={() => change({ isAgree: !latest().isAgree })} />
    </AccountForm>
  );
}

/** The token of the WeChat or Apple account that brought the user here. */
function useThirdToken(): string | null {
  const [token, setToken] = useState<string | null>(null);
  useEffect(() => {
    getItem('thirdToken').then(setToken, error => console.error('thirdToken', error));
  }, []);
  return token;
}
