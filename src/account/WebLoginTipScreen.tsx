import { X } from 'lucide-react';
import { navigation } from '../common/navigation.ts';
import { picture } from '../common/picture.ts';
import { useIsOnTop, useParams } from '../common/screen.ts';
import { AppButton } from '../common/widgets/AppButton.tsx';
import styles from './WebLoginTipScreen.module.css';
import { confirmSignIn } from './webSignIn.ts';

/** The user confirms that the web client may sign in. */
export function WebLoginTipScreen() {
  const { token } = useParams<'WebLoginTip'>();
  const isOnTop = useIsOnTop();
  const leave = () => navigation.goBack();

  async function confirm() {
    await confirmSignIn(token);
    if (isOnTop()) leave();
  }

  return (
    <div className={styles.page}>
      <button type="button" className={styles.close} aria-label="关闭" onClick={leave}>
        <X />
      </button>
      <img src={picture('computer.svg')} alt="" />
      <h1>Volmera登录确认</h1>
      <AppButton name="登录" onPress={confirm} btnWrapStyle={{ width: '100%' }} />
      <button type="button" className={styles.cancel} onClick={leave}>
        取消登录
      </button>
    </div>
  );
}
