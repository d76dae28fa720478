// What the dialogs of the project lists have in common: the title with its close icon, labelled rows, and the
// buttons.
import { type ReactNode, useEffect, useRef } from 'react';
import { useAttempt } from '../../common/attempt.ts';
import { picture } from '../../common/picture.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import styles from './DialogFrame.module.css';

type FrameProps = { title: string; close: () => void; children: ReactNode };

export function DialogFrame({ title, close, children }: FrameProps) {
  return (
    <div className={styles.frame}>
      <header className={styles.title}>
        <h2>{title}</h2>
        <button type="button" aria-label="关闭" onClick={close}>
          <img src={picture('close.png')} alt="" />
        </button>
      </header>
      {children}
    </div>
  );
}

export function DialogRow({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span>{name}</span>
      {children}
    </div>
  );
}

type ButtonsProps = { close: () => void; action: string; run: () => unknown };

/**
 * Closes the dialog when `run` has succeeded. If the user has closed it before, a dialog that was opened since stays.
 */
export function DialogButtons({ close, action, run }: ButtonsProps) {
  const isOpen = useRef(true);
  useEffect(
    () => () => {
      isOpen.current = false;
    },
    [],
  );
  const [press, busy] = useAttempt(async () => {
    await run();
    if (isOpen.current) close();
  });
  return (
    <footer className={styles.buttons}>
      {/* What has been sent can't be cancelled any more. */}
      <button type="button" className={styles.cancel} disabled={busy} onClick={close}>
        取消
      </button>
      <button type="button" className={styles.action} aria-busy={busy} onClick={() => press()}>
        {busy && <Spinner size={14} colour="#fff" />}
        {action}
      </button>
    </footer>
  );
}

/** A title with its value below it, for the info dialogs. */
export function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className={styles.fact}>
      <dt>{name}</dt>
      <dd>{children}</dd>
    </div>
  );
}

export const dialogInput = {
  width: '63%',
  border: '1px solid var(--line)',
  borderRadius: 4,
  padding: '0 10px',
};

type QuestionProps = { children: ReactNode; note?: string; color: string };

export function DialogQuestion({ children, note, color }: QuestionProps) {
  return (
    <p className={styles.question}>
      {children}
      {note && <small style={{ color }}>{note}</small>}
    </p>
  );
}
