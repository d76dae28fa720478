import type { ReactNode } from 'react';
import styles from './LoadingCover.module.css';
import { Spinner } from './Spinner.tsx';

/** Covers a screen until there is something to see. If another cover follows, the user sees no change. */
export function LoadingCover({ text = '正在加载中...', children }: { text?: string; children?: ReactNode }) {
  return (
    <div className={styles.cover}>
      <Spinner size={50} colour="var(--primary)" follows />
      <p>{text}</p>
      {children}
    </div>
  );
}
