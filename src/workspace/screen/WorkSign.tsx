import { useLive } from '../../common/LiveState.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { letThrough } from '../scene/picking/canMean.ts';
import { kernel } from '../session/hub/kernel.ts';
import { LongWait } from './LongWait.tsx';
import { useRefresh } from './useRefresh.ts';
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
        <RefreshButton reload={reload} />
      </LongWait>
    </p>
  );
}

function RefreshButton({ reload }: { reload: () => void }) {
  const [refresh, busy] = useRefresh(reload);
  return (
    <button ref={letThrough} type="button" aria-busy={busy} onClick={refresh}>
      刷新页面
    </button>
  );
}
