import { ChevronRight, ScanLine } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useAttempt } from '../common/attempt.ts';
import { type ApiReply, accepted, httpClient } from '../common/httpClient.ts';
import { identityManager } from '../common/identityManager.ts';
import { useLive } from '../common/LiveState.ts';
import { navigation } from '../common/navigation.ts';
import { failingAs, say } from '../common/notice.ts';
import { picture } from '../common/picture.ts';
import { untilAnswered } from '../common/untilAnswered.ts';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import { HeaderBar } from '../common/widgets/HeaderBar.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { Spinner } from '../common/widgets/Spinner.tsx';
import { pickPhoto } from '../platform/photos.ts';
import { changeAvatar, maskPhoneNumber } from './profile.ts';
import styles from './SetUpScreen.module.css';
import { signOutUser } from './signOutUser.ts';

/** `goBack` is there when the page is a screen by itself. */
type Props = { title?: string; goBack?: () => void };

/** The user's own page: a tab of the home screen and a screen by itself. */
export function SetUpScreen({ title = '我的', goBack }: Props) {
  const signOutDialog = useRef<PopupModalHandle>(null);
  const identity = useLive(identityManager);
  const isShowClose = useCanClose();
  const [loading, setLoading] = useState(false);

  const [pressAvatar] = useAttempt(async () => {
    const photo = await pickPhoto();
    if (!photo) return say('请重新选取图片');
    setLoading(true);
    await failingAs('修改头像失败', changeAvatar(photo)).finally(() => setLoading(false));
    say('修改头像成功');
  });

  const { phoneNumber, isPhoneKnown } = identity;
  const [askAgain] = useAttempt(() => identityManager.getUserInfo());

  function pressPhone() {
    // Until the number is known, binding another one could replace it.
    if (!isPhoneKnown) askAgain();
    else navigation.navigate(phoneNumber ? 'VerificationBindPhone' : 'SetPhone');
  }

  async function signOut() {
    await signOutUser();
    navigation.reset('Login');
  }

  return (
    <div className={styles.page}>
      <HeaderBar title={title} centred goBack={goBack}>
        <button
          type="button"
          className={styles.scan}
          aria-label="扫一扫"
          onClick={() => navigation.navigate('Scan')}
        >
          <ScanLine />
        </button>
      </HeaderBar>
      <div className={styles.content}>
        <div className={styles.rows}>
          <Row name="头像" onPress={() => pressAvatar()}>
            <img className={styles.avatar} src={identity.avatar || picture('logo.svg')} alt="" />
          </Row>
          <Row name="昵称" onPress={() => navigation.navigate('SetName')}>
            {identity.nickName ?? identity.userName}
          </Row>
          <Row name="手机" onPress={pressPhone}>
            {phoneNumber ? maskPhoneNumber(phoneNumber) : isPhoneKnown && '未绑定'}
          </Row>
          <Row name="账号绑定" onPress={() => navigation.navigate('BindAccount')} />
          <Row name="关于我们" onPress={() => navigation.navigate('About')} />
        </div>
        <button
          type="button"
          className={styles.signOut}
          onClick={() => signOutDialog.current?.isShowModal(true)}
        >
          退出登录
        </button>
        {isShowClose && (
          <p className={styles.close}>
            不想继续使用Volmera APP了？{' '}
            <button type="button" onClick={() => navigation.navigate('CloseAccount')}>
              注销账号
            </button>
          </p>
        )}
      </div>
      {loading && (
        <div className={styles.loading}>
          <Spinner size={48} />
        </div>
      )}
      <ConfirmDialog ref={signOutDialog} title="确定退出登录？" onAccept={signOut} />
    </div>
  );
}

type RowProps = { name: string; onPress: () => void; children?: ReactNode };

function Row({ name, onPress, children }: RowProps) {
  return (
    <button type="button" className={styles.row} onClick={onPress}>
      {name}
      <span>{children}</span>
      <ChevronRight />
    </button>
  );
}

/** Whether the service offers to close accounts. */
function useCanClose(): boolean {
  const [canClose, setCanClose] = useState(false);
  useEffect(() => {
    let isOpen = true;
    const ask = () => accepted(httpClient.get<ApiReply<boolean>>('/account/enableAccountClosed'));
    untilAnswered(ask, () => isOpen).then(
      answer => setCanClose(answer === true),
      error => console.warn('enableAccountClosed', error),
    );
    return () => {
      isOpen = false;
    };
  }, []);
  return canClose;
}
