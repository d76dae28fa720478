import { useLive } from '../../common/LiveState.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { kernel } from '../session/hub/kernel.ts';
import { LongWait } from './LongWait.tsx';
import styles from './WorkSign.module.css';

/** Tells that the modelling kernel still works on what the user has asked for. */
export function WorkSign({ reload }: { reload: () => void }) {
  const { slowest } = useLive(kernel);
  if (!slowest) return null;
  return (
    <p className={styles.sign} role="status">
      <Spinner size={14} />
      正在处理
      <LongWait awaited={slowest}>
        <button type="button" onClick={reload}>
          刷新页面
        </button>
      </LongWait>
    </p>
  );
}
