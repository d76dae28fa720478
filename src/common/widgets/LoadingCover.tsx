import styles from './LoadingCover.module.css';
import { Spinner } from './Spinner.tsx';

/** Lies over a screen until there is something to see. Where one follows another, the user sees a single one. */
export function LoadingCover({ text = '正在加载中...' }: { text?: string }) {
  return (
    <div className={styles.cover}>
      <Spinner size={50} colour="var(--primary)" follows />
      <p>{text}</p>
    </div>
  );
}
