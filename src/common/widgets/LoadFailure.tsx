import { useAttempt } from '../attempt.ts';
import styles from './LoadFailure.module.css';

/** Stands in the place of what could not be loaded. */
export function LoadFailure({ reason, retry }: { reason: string; retry: () => unknown }) {
  const [press, busy] = useAttempt(retry);
  return (
    <div className={styles.failure}>
      <p>{reason}</p>
      <button type="button" aria-busy={busy} onClick={() => press()}>
        重新加载
      </button>
    </div>
  );
}
