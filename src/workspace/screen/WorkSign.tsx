import { useLive } from '../../common/LiveState.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { kernel } from '../session/hub/kernel.ts';
import styles from './WorkSign.module.css';

/** Tells that the modelling kernel still works on what the user has asked for. */
export function WorkSign() {
  if (!useLive(kernel).isSlow) return null;
  return (
    <p className={styles.sign} role="status">
      <Spinner size={14} />
      正在处理
    </p>
  );
}
