import { useRef } from 'react';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { picture } from '../common/picture.ts';
import { UpdatePrompt } from '../common/update/UpdatePrompt.tsx';
import { joinPhoneNumber } from '../common/validators.ts';
import { LoadingCover } from '../common/widgets/LoadingCover.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { WaitingToast } from '../common/widgets/WaitingToast.tsx';
import { AccountForm, FormButton, TextLink } from './AccountForm.tsx';
import { ConsentQuestion, type ConsentQuestionHandle } from './ConsentQuestion.tsx';
import { ConsentRow } from './ConsentRow.tsx';
import { emptyLogin, gapIn, LoginFields } from './LoginFields.tsx';
import styles from './LoginScreen.module.css';
import { OtherWays } from './OtherWays.tsx';
import { useResend } from './smsCodes.ts';
import { ThirdPartyChoiceModal } from './ThirdPartyChoiceModal.tsx';
import { useAccountForm } from './useAccountForm.ts';
import { useSignIn } from './useSignIn.ts';

export function LoginScreen() {
  const consent = useRef<ConsentQuestionHandle>(null);
  const choice = useRef<PopupModalHandle>(null);
  const { form, latest, change } = useAccountForm({ ...emptyLogin, isAgree: false });
  const resend = useResend(60);
  const signIn = useSignIn();
  const { stranger } = signIn;

  function login() {
    const { isAgree, isByCode, username, password, phoneNumber, code } = latest();
    if (!isAgree) return consent.current?.ask('已同意协议政策!');
    const gap = gapIn(latest());
    if (gap) return say(gap);
    if (isByCode) return signIn.withCode(phoneNumber, code);
    // Not while he types: a name may begin with a phone number.
    return signIn.withPassword(joinPhoneNumber(username), password);
  }

  const goRegister = () =>
    stranger ? navigation.replace('Register', { type: stranger }) : navigation.replace('Register');

  if (signIn.loading) return <LoadingCover />;
  return (
    <AccountForm>
      {signIn.busy && <WaitingToast text="正在登录中......" />}
      <img className={styles.logo} src={picture('logo.svg')} alt="Volmera" />
      <LoginFields form={form} change={change} resend={resend} />
      <div className={styles.links}>
        <TextLink name="还没注册？" onPress={goRegister} />
        <TextLink
          name={form.isByCode ? '账号密码登录' : '短信验证码登录'}
          onPress={() => change({ isByCode: !form.isByCode })}
        />
        <TextLink name="忘记密码" onPress={() => navigation.navigate('ForgetPassword')} />
      </div>
      <FormButton name="登录" onPress={login} />
      <OtherWays
        isAgree={form.isAgree}
        askConsent={() => consent.current?.ask('已默认您同意我们的协议政策!')}
        signIn={(type, ask) => signIn.withThirdParty(type, ask, () => choice.current?.isShowModal(true))}
      />
      <div className={styles.consent}>
        <ConsentRow isAgree={form.isAgree} toggle={() => change({ isAgree: !form.isAgree })} />
      </div>
      <ConsentQuestion ref={consent} onAgree={() => change({ isAgree: true })} />
      <ThirdPartyChoiceModal
        ref={choice}
        goRegist={goRegister}
        bindAccount={() => stranger && navigation.navigate('BindAccountLogin', { type: stranger })}
      />
      <UpdatePrompt />
    </AccountForm>
  );
}
