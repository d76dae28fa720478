import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { useAttempt } from '../attempt.ts';
import { Refusal } from '../httpClient.ts';
import styles from './ConfirmDialog.module.css';
import { PopupModal, type PopupModalHandle } from './PopupModal.tsx';
import { Spinner } from './Spinner.tsx';
import { isTablet } from './text.ts';

type Props = {
  ref?: Ref<PopupModalHandle>;
  /** The question. */
  children: ReactNode;
  refuse?: string;
  accept?: string;
  onRefuse?: () => void;
  onAccept: () => unknown;
  /**
   * What is said while `onAccept` runs. The dialog then stays until that has ended, without a way out that would only
   * seem to cancel it. Left out, the dialog closes first.
   */
  waiting?: string;
};

export function ConfirmDialog(props: Props) {
  const { ref, children, refuse = '取消', accept = '确定', onRefuse, onAccept, waiting } = props;
  const modal = useRef<PopupModalHandle>(null);
  useImperativeHandle(ref, () => ({ isShowModal: visible => modal.current?.isShowModal(visible) }), []);
  const close = () => modal.current?.isShowModal(false);
  const [run, busy] = useAttempt(async () => {
    if (!waiting) close();
    try {
      await onAccept();
    } catch (error) {
      // A lost request can be sent again; a refused one would be refused again.
      if (error instanceof Refusal) close();
      throw error;
    }
    if (waiting) close();
  });
  const isWaiting = busy && waiting !== undefined;
  return (
    <PopupModal ref={modal} width={isTablet() ? 240 : '65%'} locked={isWaiting}>
      <div className={styles.question}>{isWaiting ? waiting : children}</div>
      <div className={styles.buttons} data-waiting={isWaiting}>
        {isWaiting && <Spinner colour="var(--primary)" />}
        <button
          type="button"
          onClick={() => {
            close();
            onRefuse?.();
          }}
        >
          {refuse}
        </button>
        <button type="button" onClick={() => run()}>
          {accept}
        </button>
      </div>
    </PopupModal>
  );
}
