// What the browser's dialogs have in common: the title with its close icon, labelled rows, and the buttons.
import type { ReactNode } from 'react';
import { picture } from '../../common/picture.ts';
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

type ButtonsProps = { cancel: () => void; action: string; run: () => void };

export function DialogButtons({ cancel, action, run }: ButtonsProps) {
  return (
    <footer className={styles.buttons}>
      <button type="button" className={styles.cancel} onClick={cancel}>
        取消
      </button>
      <button type="button" className={styles.action} onClick={run}>
        {action}
      </button>
    </footer>
  );
}

/** A title over its value, as the info dialogs list them. */
export function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className={styles.fact}>
      <dt>{name}</dt>
      <dd>{children}</dd>
    </div>
  );
}

/** Where a toast doesn't cover the dialog that it speaks of. */
export const aboveDialog = { top: 'calc(10px + var(--safe-top))' };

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
