import { useState } from 'react';
import { AppButton } from '../common/widgets/AppButton.tsx';
import { DialogFrame } from '../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../common/widgets/PopupModal.tsx';
import styles from './ConsentDialog.module.css';

type Props = {
  visible: boolean;
  agree: () => void;
  /** Called when the user refuses for good, which ends the app. */
  refuse: () => void;
  goAgreement: (route: 'UserAgreement' | 'PrivacyAgreement') => void;
};

export function ConsentDialog({ visible, agree, refuse, goAgreement }: Props) {
  /** "two" follows a refusal. */
  const [status, setStatus] = useState<'one' | 'two'>('one');
  if (!visible) return null;
  return (
    <ModalCard width="min(370px, 85%)">
      <DialogFrame title="温馨提示">
        <div className={styles.text}>
          {status === 'one' ? (
            <>
              <p>感谢您使用Volmera。</p>
              <p>
                Volmera非常重视您的个人信息保护！请充分阅读并理解
                <button type="button" onClick={() => goAgreement('UserAgreement')}>
                  《用户协议》
                </button>
                和
                <span className={styles.unbroken}>
                  <button type="button" onClick={() => goAgreement('PrivacyAgreement')}>
                    《隐私政策》
                  </button>
                  ，
                </span>
                点击同意按钮代表您已经同意前述协议。
              </p>
              <AppButton name="同意" onPress={agree} btnWrapStyle={{ marginTop: 24 }} />
              <button type="button" className={styles.refuse} onClick={() => setStatus('two')}>
                不同意
              </button>
            </>
          ) : (
            <>
              <p>您需要同意本协议政策后我们才能继续为您提供服务</p>
              <AppButton name="查看协议" onPress={() => setStatus('one')} btnWrapStyle={{ marginTop: 24 }} />
              <button type="button" className={styles.refuse} onClick={refuse}>
                退出应用
              </button>
            </>
          )}
        </div>
      </DialogFrame>
    </ModalCard>
  );
}
