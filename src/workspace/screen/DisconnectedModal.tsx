import { ModalCard } from '../../common/widgets/PopupModal.tsx';
import styles from './DisconnectedModal.module.css';

type Props = { reason: string; reload: () => void; goBack: () => void };

/** Neither a tap beside it nor a back press closes it: without the connection there is nothing to go on with. */
export function DisconnectedModal({ reason, reload, goBack }: Props) {
  if (!reason) return null;
  return (
    <ModalCard width="max-content">
      <p className={styles.message}>
        {reason},请
        <button type="button" onClick={reload}>
          刷新页面
        </button>
        ，或
        <button type="button" onClick={goBack}>
          退出当前页面
        </button>
      </p>
    </ModalCard>
  );
}
