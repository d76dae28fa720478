import { BusyButton } from './BusyButton.tsx';
import styles from './LoadFailure.module.css';

/** Stands in the place of what could not be loaded. Without `retry` another try would end alike. */
export function LoadFailure({ reason, retry }: { reason: string; retry?: () => unknown }) {
  return (
    <div className={styles.failure}>
      <p>{reason}</p>
      {retry && <BusyButton onPress={retry}>重新加载</BusyButton>}
    </div>
  );
}
