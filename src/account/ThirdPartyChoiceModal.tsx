import { type Ref, useImperativeHandle, useRef } from 'react';
import { AppButton } from '../common/widgets/AppButton.tsx';
import { DialogFrame } from '../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../common/widgets/PopupModal.tsx';
import styles from './ThirdPartyChoiceModal.module.css';

type Props = { ref?: Ref<PopupModalHandle>; goRegist: () => void; bindAccount: () => void };

/** Asks what to do with a WeChat or Apple account that belongs to no account here. */
export function ThirdPartyChoiceModal({ ref, goRegist, bindAccount }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const close = () => modal.current?.isShowModal(false);
  const closeAnd = (action: () => void) => () => {
    close();
    action();
  };
  useImperativeHandle(ref, () => ({ isShowModal: visible => modal.current?.isShowModal(visible) }), []);
  return (
    <PopupModal ref={modal} width="min(340px, 90%)">
      <DialogFrame title="请选择" close={close}>
        <div className={styles.choice}>
          <AppButton name="注册账号" onPress={closeAnd(goRegist)} />
          <span>或</span>
          <AppButton
            name="绑定已有账号"
            onPress={closeAnd(bindAccount)}
            btnStyle={{ background: 'var(--selected)', color: 'var(--primary)' }}
          />
        </div>
      </DialogFrame>
    </PopupModal>
  );
}
