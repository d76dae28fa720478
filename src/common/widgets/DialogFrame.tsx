// What all dialogs have in common: the title with its close icon, labelled rows, and the buttons.
import { createContext, type ReactNode, useContext } from 'react';
import { useAttempt } from '../attempt.ts';
import { eventBus } from '../eventBus.ts';
import { OutcomeUnknown, Outdated } from '../httpClient.ts';
import { picture } from '../picture.ts';
import { useIsMounted } from '../useIsMounted.ts';
import styles from './DialogFrame.module.css';
import { EntryForm } from './EntryForm.tsx';
import { Spinner } from './Spinner.tsx';

/** The element with this id tells screen readers what the dialog is about. */
export const DialogTitleId = createContext<string | undefined>(undefined);

type FrameProps = {
  title: ReactNode;
  /** Left out where the user has to decide. */
  close?: () => void;
  children: ReactNode;
};

export function DialogFrame({ title, close, children }: FrameProps) {
  return (
    <EntryForm className={styles.frame}>
      <header className={styles.title}>
        <h2 id={useContext(DialogTitleId)}>{title}</h2>
        {close && (
          <button type="button" aria-label="关闭" onClick={close}>
            <img src={picture('close.png')} alt="" />
          </button>
        )}
      </header>
      {children}
    </EntryForm>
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

type FooterProps = {
  /** Left out where the action is the only way on. */
  refuse?: {
    name?: string;
    press: () => void;
    /** It can be pressed while the action runs, because that changes nothing. */
    isFree?: boolean;
  };
  action: string;
  run: () => unknown;
  busy: boolean;
};

export function DialogFooter({ refuse, action, run, busy }: FooterProps) {
  return (
    <footer className={styles.buttons}>
      {refuse && (
        // What has been sent can't be cancelled any more.
        <button
          type="button"
          className={styles.cancel}
          disabled={busy && !refuse.isFree}
          onClick={refuse.press}
        >
          {refuse.name ?? '取消'}
        </button>
      )}
      <button type="submit" className={styles.action} aria-busy={busy} onClick={() => run()}>
        {busy && <Spinner size={14} colour="#fff" />}
        {action}
      </button>
    </footer>
  );
}

type ButtonsProps = { close: () => void; action: string; run: () => unknown };

/**
 * Closes the dialog when `run` has succeeded, or may have, and when what the dialog asks about has gone. If the user has
 * closed it before, a dialog that was opened since stays.
 */
export function DialogButtons({ close, action, run }: ButtonsProps) {
  const isOpen = useIsMounted();
  const closeOwn = () => isOpen() && close();
  const [press, busy] = useAttempt(async () => {
    try {
      await run();
    } catch (error) {
      if (error instanceof Outdated) eventBus.emit('loadAnew');
      if (error instanceof Outdated || error instanceof OutcomeUnknown) closeOwn();
      throw error;
    }
    closeOwn();
  });
  return <DialogFooter refuse={{ press: close }} action={action} run={press} busy={busy} />;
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
  height: 44,
  border: '1px solid var(--line)',
  borderRadius: 'var(--radius)',
  padding: '0 10px',
};

type QuestionProps = { children: ReactNode; note?: string; color?: string };

export function DialogQuestion({ children, note, color }: QuestionProps) {
  return (
    <div className={styles.question}>
      {children}
      {note && <small style={{ color }}>{note}</small>}
    </div>
  );
}
