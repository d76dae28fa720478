import { Switch } from 'antd-mobile';
import { useCallback, useEffect, useRef, useState } from 'react';
import { attempt } from '../common/attempt.ts';
import type { ThirdParty } from '../common/routes.ts';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { type Say, Toast, type ToastHandle } from '../common/widgets/Toast.tsx';
import { hasAppleSignIn } from '../platform/appleSignIn.ts';
import styles from './BindAccountScreen.module.css';
import { type Bindings, bind, loadBindings, unbind } from './binding.ts';
import { askThirdParty } from './thirdParty.ts';

/** The WeChat and Apple accounts that sign this user in. */
export function BindAccountScreen() {
  const toast = useRef<ToastHandle>(null);
  const say = useCallback((message: string) => toast.current?.show(message), []);
  const [bound, reload] = useBindings(say);
  return (
    <div className={styles.page}>
      <Toast ref={toast} />
      <h2>第三方账号绑定</h2>
      <div className={styles.rows}>
        <Binding type="wx" name="微信" isBound={bound.wx} reload={reload} say={say} />
        {hasAppleSignIn && (
          <Binding type="apple" name="Apple" isBound={bound.apple} reload={reload} say={say} />
        )}
      </div>
    </div>
  );
}

type Props = { type: ThirdParty; name: string; isBound: boolean; reload: () => void; say: Say };

/** The switch shows what the service says: a press changes nothing until the bindings are loaded again. */
function Binding({ type, name, isBound, reload, say }: Props) {
  const dialog = useRef<PopupModalHandle>(null);

  async function bindAccount() {
    const proof = await askThirdParty(type, say, '出错了！请稍后操作');
    if (!proof) return;
    const refusal = await bind(type, proof);
    if (refusal === undefined) reload();
    else say(refusal);
  }

  async function release() {
    const refusal = await unbind(type);
    if (refusal === undefined) reload();
    say(refusal ?? '成功解除绑定！');
  }

  return (
    <div className={styles.row}>
      {name}
      <Switch
        checked={isBound}
        onChange={() => (isBound ? dialog.current?.isShowModal(true) : attempt(bindAccount))}
        aria-label={name}
      />
      <ConfirmDialog ref={dialog} width="65%" waiting="正在解除绑定..." onAccept={release}>
        确定解除{name}绑定？
      </ConfirmDialog>
    </div>
  );
}

function useBindings(say: Say): [Bindings, () => void] {
  const [bound, setBound] = useState<Bindings>({ wx: false, apple: false });
  const reload = useCallback(() => {
    loadBindings().then(
      answer => (typeof answer === 'string' ? say(answer) : setBound(answer)),
      error => console.error('bindings', error),
    );
  }, [say]);
  useEffect(reload, [reload]);
  return [bound, reload];
}
