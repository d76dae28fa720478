import { useCallback, useEffect, useRef, useState } from 'react';
import { attempt } from '../common/attempt.ts';
import { Refusal } from '../common/httpClient.ts';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { pause } from '../common/pause.ts';
import { picture } from '../common/picture.ts';
import type { ThirdParty } from '../common/routes.ts';
import { useIsOnTop, useParams } from '../common/screen.ts';
import { BusyButton } from '../common/widgets/BusyButton.tsx';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { AccountForm, FormButton, FormField, Heading, Note } from './AccountForm.tsx';
import { askPictureCode, closeAccount, type Proof, sendClosingCode } from './closure.ts';
import { signOutUser } from './signOutUser.ts';
import { askThirdParty } from './thirdParty.ts';
import { useAccountForm } from './useAccountForm.ts';
import styles from './VerifyCloseScreen.module.css';

const titles = { 1: '验证已绑定手机', 2: '密码验证', 3: '授权验证', 4: '注销账号' };
const fields = { 1: '请输入验证码', 2: '请输入密码', 4: '请输入图片验证码' };

/** Collects the proof that the account is the user's, and closes it. */
export function VerifyCloseScreen() {
  const { type, third = [false, false] } = useParams<'VerifyClose'>();
  const { form, latest, change } = useAccountForm<Proof>({ credential: '' });
  const dialog = useRef<PopupModalHandle>(null);
  const sms = useClosingCode(type === 1);
  const uri = usePictureCode(type === 4);
  const isOnTop = useIsOnTop();

  const confirm = () => dialog.current?.isShowModal(true);

  async function askFor(party: ThirdParty) {
    const credential = await askThirdParty(party);
    if (!credential) return;
    change({ credential, third: party });
    confirm();
  }

  async function close() {
    try {
      await closeAccount(type, latest());
    } catch (error) {
      if (error instanceof Refusal) pause(2000).then(() => isOnTop() && navigation.replace('CloseAccount'));
      throw error;
    }
    await signOutUser();
    navigation.reset('Login');
  }

  return (
    <AccountForm>
      <Heading>{titles[type]}</Heading>
      {type === 1 && <Note>{sms.message}</Note>}
      {type === 3 ? (
        <>
          <Note>*您未绑定手机号，未设置账号密码，请您使用已绑定第三方账号进行授权验证</Note>
          <div className={styles.parties}>
            {third[0] && <Party name="微信" image="wxicon.png" onPress={() => askFor('wx')} />}
            {third[1] && <Party name="Apple" image="apple-login.png" onPress={() => askFor('apple')} />}
          </div>
        </>
      ) : (
        <>
          {(type !== 1 || sms.isSend) && (
            <FormField
              name={fields[type]}
              label={fields[type].replace('请输入', '')}
              defaultValue={form.credential}
              getInput={credential => change({ credential })}
              isPassWord={type === 2}
              autoComplete={type === 1 ? 'one-time-code' : 'off'}
            >
              {uri && <img className={styles.code} src={uri} alt="图片验证码" />}
            </FormField>
          )}
          {sms.hasFailed ? (
            <FormButton name="重新发送" onPress={sms.send} />
          ) : (
            <FormButton name="注销" onPress={() => (latest().credential ? confirm() : say(fields[type]))} />
          )}
        </>
      )}
      <ConfirmDialog ref={dialog} title="确定注销？" waiting="正在注销..." onAccept={close} />
    </AccountForm>
  );
}

type PartyProps = { name: string; image: string; onPress: () => unknown };

function Party({ name, image, onPress }: PartyProps) {
  return (
    <BusyButton onPress={onPress}>
      <img src={picture(image)} alt={name} />
    </BusyButton>
  );
}

/** Sends the SMS code as soon as the screen stands. Without one the account can't be closed, so the user can try again. */
function useClosingCode(wanted: boolean) {
  const [sent, setSent] = useState({
    isSend: false,
    hasFailed: false,
    message: '正在发送验证码至 *** **** ****',
  });
  const send = useCallback(async () => {
    const { isSend, message } = await sendClosingCode();
    setSent({ isSend, hasFailed: !isSend, message });
  }, []);
  useEffect(() => {
    if (wanted) send();
  }, [wanted, send]);
  return { ...sent, send };
}

function usePictureCode(wanted: boolean): string {
  const [uri, setUri] = useState('');
  useEffect(() => {
    if (wanted) attempt(async () => setUri(await askPictureCode()));
  }, [wanted]);
  return uri;
}
