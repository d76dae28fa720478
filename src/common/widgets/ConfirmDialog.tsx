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
  onAccept: () => unknown;
  /** Accepting closes the dialog only when `onAccept` has ended well; until then it is pressed once. */
  waits?: boolean;
  width?: number | string;
};

export function ConfirmDialog(props: Props) {
  const { ref, children, refuse = '取消', accept = '确定', onRefuse, onAccept } = props;
  const { waits = false, width = isTablet() ? 240 : '65%' } = props;
  const running = useRef(false);
  const modal = useRef<PopupModalHandle>(null);
  useImperativeHandle(ref, () => ({ isShowModal: visible => modal.current?.isShowModal(visible) }), []);
  const closeAnd = (action?: () => unknown) => () => {
    modal.current?.isShowModal(false);
    action?.();
  };
  async function acceptAndWait() {
    if (running.current) return;
    running.current = true;
    try {
      await onAccept();
      modal.current?.isShowModal(false);
    } catch (error) {
      console.error('dialog', error);
    } finally {
      running.current = false;
    }
  }
  return (
    <PopupModal ref={modal} width={width}>
      <div className={styles.question}>{children}</div>
      <div className={styles.buttons}>
        <button type="button" onClick={closeAnd(onRefuse)}>
          {refuse}
        </button>
        <button type="button" onClick={waits ? acceptAndWait : closeAnd(onAccept)}>
          {accept}
        </button>
      </div>
    </PopupModal>
  );
}
