import { type CSSProperties, type ReactNode, useId, useRef } from 'react';
import { picture } from '../../../common/picture.ts';
import { useBackPress } from '../../../common/screen.ts';
import { BusyButton } from '../../../common/widgets/BusyButton.tsx';
import { ConfirmDialog } from '../../../common/widgets/ConfirmDialog.tsx';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import type { PopupModalHandle } from '../../../common/widgets/PopupModal.tsx';
import { runningCommand } from '../runningCommand.ts';
import { cacheVariableManager } from '../variables/cacheVariableManager.ts';
import styles from './CommandSheet.module.css';

type Props = {
  title: string;
  /** The command ends after it. Left out, there is nothing to confirm: the panel can only be closed. */
  onConfirm?: () => unknown;
  /** True greys out the confirmation. */
  incomplete?: boolean;
  /** True while the panel waits for what it is to show: nothing in it can be changed or confirmed yet. */
  isOpening?: boolean;
  /** Asked before `onConfirm`. Whoever says no finds the command as he left it. */
  question?: { title: string; text: string } | undefined;
  /**
   * In pixels, for a panel whose rows change while the user works in the model. One of another height would pull the model
   * away from under his finger.
   */
  height?: number;
  children: ReactNode;
};

/** The panel of the running command. The 3D view makes room for it, so the whole model stays in sight. */
export function CommandSheet(props: Props) {
  const { title, onConfirm, incomplete = false, isOpening = false, question, height, children } = props;
  const heading = useId();
  const dialog = useRef<PopupModalHandle>(null);
  const close = () => runningCommand.end();
  useBackPress(true, close);
  async function confirm() {
    const isRunning = runningCommand.watch();
    cacheVariableManager.saveCacheVariable();
    await onConfirm?.();
    if (isRunning()) close();
  }
  return (
    <section ref={leavesAsItCame} className={styles.sheet} aria-labelledby={heading}>
      <header className={styles.header}>
        {onConfirm && (
          <button type="button" onClick={close}>
            取消
          </button>
        )}
        <h2 id={heading}>{title}</h2>
        {onConfirm ? (
          <BusyButton
            disabled={incomplete || isOpening}
            {...(isOpening && { 'aria-busy': true })}
            onPress={question ? () => dialog.current?.isShowModal(true) : confirm}
          >
            确认
          </BusyButton>
        ) : (
          <button type="button" className={styles.close} aria-label="关闭" onClick={close}>
            <img src={picture('close.png')} width={14} height={14} alt="" />
          </button>
        )}
      </header>
      <div
        className={styles.content}
        style={{ '--height': height && `${height}px` } as CSSProperties}
        inert={isOpening}
      >
        {children}
      </div>
      {question && (
        <ConfirmDialog ref={dialog} title={question.title} onAccept={confirm}>
          {question.text}
        </ConfirmDialog>
      )}
    </section>
  );
}
