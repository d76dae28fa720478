import { openUrl } from '../../platform/apps.ts';
import { clientHost } from '../../settings.ts';
import styles from './OpeningFailure.module.css';
import { WaysOut } from './WaysOut.tsx';

type Props = { reason: string; reload: () => void; goBack: () => void };

/** Stands in the middle of the view when there is no model to show. */
export function OpeningFailure({ reason, reload, goBack }: Props) {
  return (
    <div className={styles.failure}>
      <p>{reason}</p>
      <WaysOut reload={reload} goBack={goBack} />
    </div>
  );
}

export function TooLarge() {
  const address = `${clientHost}/account/login`;
  return (
    <div className={styles.failure}>
      <p>
        手机内存不足，请在电脑端
        <button type="button" onClick={() => openUrl(address)}>
          {address}
        </button>
        进行操作
      </p>
    </div>
  );
}
