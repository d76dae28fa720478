import { Dialog } from 'antd-mobile';
import { useEffect, useState } from 'react';
import { picture } from '../common/picture.ts';
import type { ThirdParty } from '../common/routes.ts';
import type { Say } from '../common/widgets/Toast.tsx';
import { hasAppleSignIn } from '../platform/appleSignIn.ts';
import { device } from '../platform/device.ts';
import { authorise, isWeChatInstalled } from '../platform/weChat.ts';
import styles from './OtherWays.module.css';
import { askThirdParty } from './thirdParty.ts';

type Props = {
  isAgree: boolean;
  answerConsent: (agreed: boolean, thanks: string) => void;
  /** Asks WeChat or Apple who the user is, and goes on with the answer. */
  signIn: (type: ThirdParty, ask: () => Promise<string | undefined>) => void;
  say: Say;
};

/** Signing in with an account of WeChat or, on iOS, of Apple. */
export function OtherWays({ isAgree, answerConsent, signIn, say }: Props) {
  const hasWX = useWeChatButton();
  if (!hasWX && !hasAppleSignIn) return null;

  async function changeProtocol() {
    const buttons = { confirmText: '同意', cancelText: '拒绝' };
    const content = '是否同意我们的协议政策?';
    const agreed = await Dialog.confirm({ title: '提示', content, ...buttons });
    answerConsent(agreed, '已默认您同意我们的协议政策!');
  }

  async function weChatLogin() {
    if (!(await isWeChatInstalled())) return say('请安装微信客户端');
    if (!isAgree) return changeProtocol();
    signIn('wx', authorise);
  }

  function appleLogin() {
    if (!isAgree) return say('请先阅读并同意我们的协议政策');
    signIn('apple', () => askThirdParty('apple', say));
  }

  return (
    <>
      <h2 className={styles.heading}>其它登录方式</h2>
      <div className={styles.ways}>
        {hasWX && (
          <button type="button" onClick={weChatLogin}>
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
