import { ChevronLeft } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import styles from './HeaderBar.module.css';
import { LongName } from './LongName.tsx';

type Props = {
  title: ReactNode;
  tone?: 'dark' | 'light';
  /** Without it the title stands at the left end. */
  centred?: boolean;
  goBack?: () => void;
  style?: CSSProperties;
  /** Buttons and menus at the right end. */
  children?: ReactNode;
};

/** The bar at the top of a screen, below the phone's own. */
export function HeaderBar({ title, tone = 'dark', centred = false, goBack, style, children }: Props) {
  return (
    <header className={`${styles.bar} ${styles[tone]}`} style={style}>
      {goBack && (
        <button type="button" className={styles.back} aria-label="返回" onClick={goBack}>
          <ChevronLeft />
        </button>
      )}
      {typeof title === 'string' ? (
        <h1 data-centred={centred}>
          <LongName>{title}</LongName>
        </h1>
      ) : (
        title
      )}
      {children}
    </header>
  );
}
