import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useAttempt } from '../attempt.ts';
import { Refusal } from '../httpClient.ts';
import { DialogFooter, DialogFrame, DialogQuestion } from './DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from './PopupModal.tsx';

type Props = {
  ref?: Ref<PopupModalHandle>;
  /** The question, or what it is about. */
  title: string;
  /** What the user should know before he answers. */
  children?: ReactNode;
  refuse?: string;
  accept?: string;
  onRefuse?: () => void;
  onAccept: () => unknown;
  /**
   * Shown while `onAccept` runs. The dialog stays open until then and can't be left, because that would only seem to
   * cancel it. Who has waited for long may go. Left out, the dialog closes at once.
   */
  waiting?: string;
};

export function ConfirmDialog(props: Props) {
  const { ref, title, children, refuse, accept = '确定', onRefuse, onAccept, waiting } = props;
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
  const isLong = useIsLong(isWaiting);
  const goBack = () => {
    close();
    onRefuse?.();
  };
  return (
    <PopupModal ref={modal} width="min(340px, 90%)" locked={isWaiting && !isLong}>
      <DialogFrame title={isWaiting ? waiting : title} close={isLong ? close : undefined}>
        {children && <DialogQuestion>{children}</DialogQuestion>}
        <DialogFooter refuse={{ name: refuse, press: goBack }} action={accept} run={run} busy={isWaiting} />
      </DialogFrame>
    </PopupModal>
  );
}

/** True once something has lasted for half a minute. */
function useIsLong(lasts: boolean): boolean {
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    if (!lasts) return;
    const timer = setTimeout(() => setIsLong(true), 30_000);
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [lasts]);
  return isLong;
}
