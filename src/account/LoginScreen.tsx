import { useRef, useState } from 'react';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { picture } from '../common/picture.ts';
import { UpdatePrompt } from '../common/update/UpdatePrompt.tsx';
import { validPhoneNumber } from '../common/validators.ts';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import { LoadingCover } from '../common/widgets/LoadingCover.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { WaitingToast } from '../common/widgets/WaitingToast.tsx';
import { AccountForm, FormButton, FormField, PhoneField, SmsCodeField, TextLink } from './AccountForm.tsx';
import { ConsentRow } from './ConsentRow.tsx';
import styles from './LoginScreen.module.css';
import { OtherWays } from './OtherWays.tsx';
import { sendSmsCode, useResend } from './smsCodes.ts';
import { ThirdPartyChoiceModal } from './ThirdPartyChoiceModal.tsx';
import { useSignIn } from './useSignIn.ts';

export function LoginScreen() {
  const protocol = useRef<PopupModalHandle>(null);
  const choice = useRef<PopupModalHandle>(null);
  const [loginType, setLoginType] = useState<'1' | '2'>('1');
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const [phoneNumber, setPhoneNumber] = useState('');
  const [code, setCode] = useState('');
  const [isAgree, setIsAgree] = useState(false);
  const resend = useResend(60);
  /** Said once the user has agreed. */
  const [thanks, setThanks] = useState('');
  const signIn = useSignIn();

  const goRegister = () =>
    signIn.stranger
      ? navigation.replace('Register', { type: signIn.stranger })
      : navigation.replace('Register');

  async function sendCode() {
    if (!validPhoneNumber(phoneNumber)) return say('请输入正确的手机号');
    await resend.after(sendSmsCode(phoneNumber, 'login'));
  }

  function login() {
    if (!isAgree) return askConsent('已同意协议政策!');
    if (loginType === '1') {
      if (!username) return say('请填写用户名！');
      if (!password) return say('请填写密码！');
      return signIn.withPassword(username.trim(), password);
    }
    if (!phoneNumber) return say('请填写手机号！');
    if (!code) return say('请填写验证码！');
    return signIn.withCode(phoneNumber, code);
  }

  function askConsent(answer: string) {
    setThanks(answer);
    protocol.current?.isShowModal(true);
  }

  if (signIn.loading) return <LoadingCover />;
  return (
    <AccountForm>
      {signIn.busy && <WaitingToast text="正在登录中......" />}
      <img className={styles.logo} src={picture('logo.svg')} alt="Volmera" />
      {loginType === '1' ? (
        <>
          <FormField
            key="username"
            name="用户名/手机号"
            defaultValue={username}
            getInput={setUsername}
            autoComplete="username"
          />
          <FormField
            key="password"
            name="密码"
            isPassWord
            defaultValue={password}
            getInput={setPassword}
            autoComplete="current-password"
          />
        </>
      ) : (
        <>
          <PhoneField key="phone" defaultValue={phoneNumber} getInput={setPhoneNumber} />
          <SmsCodeField key="code" code={code} getCode={setCode} left={resend.left} onSend={sendCode} />
        </>
      )}
      <div className={styles.links}>
        <TextLink name="还没注册？" onPress={goRegister} />
        <TextLink
          name={loginType === '1' ? '短信验证码登录' : '账号密码登录'}
          onPress={() => setLoginType(loginType === '1' ? '2' : '1')}
        />
        <TextLink name="忘记密码" onPress={() => navigation.navigate('ForgetPassword')} />
      </div>
      <FormButton name="登录" onPress={login} />
      <OtherWays
        isAgree={isAgree}
        askConsent={() => askConsent('已默认您同意我们的协议政策!')}
        signIn={(type, ask) => signIn.withThirdParty(type, ask, () => choice.current?.isShowModal(true))}
      />
      <div className={styles.consent}>
        <ConsentRow isAgree={isAgree} toggle={() => setIsAgree(!isAgree)} />
      </div>
      <ConfirmDialog
        ref={protocol}
        title="是否同意我们的协议政策?"
        refuse="拒绝"
        accept="同意"
        onRefuse={() => say('请先阅读并同意我们的协议政策!')}
        onAccept={() => {
          setIsAgree(true);
          say(thanks);
        }}
      />
      <ThirdPartyChoiceModal
        ref={choice}
        goRegist={goRegister}
        bindAccount={() =>
          signIn.stranger && navigation.navigate('BindAccountLogin', { type: signIn.stranger })
        }
      />
      <UpdatePrompt />
    </AccountForm>
  );
}
