import { useCallback, useEffect, useRef, useState } from 'react';
import { useAttempt } from '../common/attempt.ts';
import { reasonOf, say } from '../common/notice.ts';
import type { ThirdParty } from '../common/routes.ts';
import { useBusEvent } from '../common/useBusEvent.ts';
import { newestOnly } from '../common/watch.ts';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import { LoadFailure } from '../common/widgets/LoadFailure.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import { Switch } from '../common/widgets/Switch.tsx';
import { hasAppleSignIn } from '../platform/appleSignIn.ts';
import styles from './BindAccountScreen.module.css';
import { type Bindings, bind, loadBindings, unbind } from './binding.ts';
import { askThirdParty } from './thirdParty.ts';

/** The WeChat and Apple accounts that sign this user in. */
export function BindAccountScreen() {
  const { bound, failure, load } = useBindings();
  if (failure) return <LoadFailure reason={failure} retry={load} />;
  return (
    <div className={styles.page}>
      <h2>第三方账号绑定</h2>
      <div className={styles.rows}>
        <Binding type="wx" name="微信" isBound={bound?.wx} reload={load} />
        {hasAppleSignIn && <Binding type="apple" name="Apple" isBound={bound?.apple} reload={load} />}
      </div>
    </div>
  );
}

type Props = {
  type: ThirdParty;
  name: string;
  /** Undefined until the bindings are loaded. A press before that could replace an account that is bound. */
  isBound: boolean | undefined;
  reload: () => Promise<void>;
};

/** The switch shows what the service says: a press changes nothing until the bindings are loaded again. */
function Binding({ type, name, isBound, reload }: Props) {
  const dialog = useRef<PopupModalHandle>(null);

  const [bindAccount, busy] = useAttempt(async () => {
    const proof = await askThirdParty(type, '出错了！请稍后操作');
    if (!proof) return;
    await bind(type, proof);
    await reload();
  });

  async function release() {
    await unbind(type);
    await reload();
    say('成功解除绑定！');
  }

  return (
    <div className={styles.row}>
      {name}
      <Switch
        label={name}
        isOn={isBound ?? false}
        busy={busy || isBound === undefined}
        onPress={() => void (isBound ? dialog.current?.isShowModal(true) : bindAccount())}
      />
      <ConfirmDialog
        ref={dialog}
        title={`确定解除${name}绑定？`}
        waiting="正在解除绑定..."
        onAccept={release}
      />
    </div>
  );
}

function useBindings() {
  const [bound, setBound] = useState<Bindings>();
  const [failure, setFailure] = useState('');
  const [begin] = useState(newestOnly);
  const load = useCallback(async () => {
    const isNewest = begin();
    try {
      const bindings = await loadBindings();
      if (!isNewest()) return;
      setBound(bindings);
      setFailure('');
    } catch (error) {
      console.error('bindings', error);
      if (isNewest()) setFailure(reasonOf(error, '加载失败，请稍后再试！'));
    }
  }, [begin]);
  useEffect(() => void load(), [load]);
  useBusEvent('loadAnew', load);
  return { bound, failure, load };
}
