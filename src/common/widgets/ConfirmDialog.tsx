import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import styles from './ConfirmDialog.module.css';
import { PopupModal, type PopupModalHandle } from './PopupModal.tsx';
import { isTablet } from './text.ts';

type Props = {
  ref?: Ref<PopupModalHandle>;
  /** The question. */
  children: ReactNode;
  refuse?: string;
  accept?: string;
  /** A press of either button closes the dialog first. */
  onRefuse?: () => void;
  onAccept: () => void;
  width?: number | string;
};

export function ConfirmDialog(props: Props) {
  const { ref, children, refuse = '取消', accept = '确定', onRefuse, onAccept } = props;
  const { width = isTablet() ? 300 : '72%' } = props;
  const modal = useRef<PopupModalHandle>(null);
  useImperativeHandle(ref, () => ({ isShowModal: visible => modal.current?.isShowModal(visible) }), []);
  const closeAnd = (action?: () => void) => () => {
    modal.current?.isShowModal(false);
    action?.();
  };
  return (
    <PopupModal ref={modal} width={width}>
      <div className={styles.question}>{children}</div>
      <div className={styles.buttons}>
        <button type="button" onClick={closeAnd(onRefuse)}>
          {refuse}
        </button>
        <button type="button" onClick={closeAnd(onAccept)}>
          {accept}
        </button>
      </div>
    </PopupModal>
  );
}
