import { useEffect, useState } from 'react';
import { attempt } from '../common/attempt.ts';
import { say } from '../common/notice.ts';
import { picture } from '../common/picture.ts';
import type { ThirdParty } from '../common/routes.ts';
import { hasAppleSignIn } from '../platform/appleSignIn.ts';
import { device } from '../platform/device.ts';
import { authorise, isWeChatInstalled } from '../platform/weChat.ts';
import styles from './OtherWays.module.css';
import { askThirdParty } from './thirdParty.ts';

type Props = {
  isAgree: boolean;
  askConsent: () => void;
  /** Asks WeChat or Apple who the user is, and goes on with the answer. */
  signIn: (type: ThirdParty, ask: () => Promise<string | undefined>) => void;
};

/** Signing in with an account of WeChat or, on iOS, of Apple. */
export function OtherWays({ isAgree, askConsent, signIn }: Props) {
  const hasWX = useWeChatButton();
  if (!hasWX && !hasAppleSignIn) return null;

  async function weChatLogin() {
    if (!(await isWeChatInstalled())) return say('请安装微信客户端');
    if (isAgree) signIn('wx', authorise);
    else askConsent();
  }

  function appleLogin() {
    if (isAgree) signIn('apple', () => askThirdParty('apple'));
    else say('请先阅读并同意我们的协议政策');
  }

  return (
    <>
      <h2 className={styles.heading}>其它登录方式</h2>
      <div className={styles.ways}>
        {hasWX && (
          <button type="button" onClick={() => attempt(weChatLogin)}>
            <img src={picture('wxicon.png')} alt="微信" />
          </button>
        )}
        {hasAppleSignIn && (
          <button type="button" onClick={appleLogin}>
            <img src={picture('apple-login.png')} alt="Apple" />
          </button>
        )}
      </div>
    </>
  );
}

/** iOS hides the button where WeChat is missing; elsewhere a press says so. */
function useWeChatButton(): boolean {
  const [hasWX, setHasWX] = useState(true);
  useEffect(() => {
    if (device === 'ios') isWeChatInstalled().then(setHasWX, error => console.warn('WeChat', error));
  }, []);
  return hasWX;
}
