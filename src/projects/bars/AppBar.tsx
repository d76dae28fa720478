import { LeftOutline } from 'antd-mobile-icons';
import type { ReactNode } from 'react';
import styles from './AppBar.module.css';
import { IOSAdapterInstance } from './IOSAdapterInstance.ts';

type Props = {
  title?: string;
  goBack?: () => void;
  /** In place of the title. */
  input?: ReactNode;
  /** Buttons and menus at the right end. */
  children?: ReactNode;
};

export function AppBar({ title, goBack, input, children }: Props) {
  const { marginAreaDistance } = IOSAdapterInstance.Adapter();
  return (
    <header className={styles.bar} style={{ paddingTop: marginAreaDistance || undefined }}>
      {goBack && (
        <button type="button" className={styles.back} aria-label="返回" onClick={goBack}>
          <LeftOutline />
        </button>
      )}
      {input ?? <h1 data-first={!goBack}>{title}</h1>}
      {children}
    </header>
  );
}
